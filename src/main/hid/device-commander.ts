import type { Profile, ProfileSlot } from '#common/records/profile.ts';
import { sendOnce, type HidDevice } from '../devices/hid-port.ts';
import { loadAgain } from '../devices/hot-plug.ts';
import { getDeviceProxy } from '../devices/live-drivers.ts';
import { upgradingDevices } from '../devices/load-device.ts';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { log } from '../support/log.ts';
import { rawHidCommandBuilder as commands } from './protocol/commands.ts';
import { gamepadHandles } from './protocol/gamepad-handles.ts';
import { hidTransport } from './protocol/hid-transport.ts';

/** What will end the vibration of which device. */
const vibrations = new Map<string, NodeJS.Timeout>();

/** What the rest of the main side asks of a raw-HID controller, past its driver. */
export const deviceCommander = {
  /** The controller takes new firmware; its driver gives it up. Rejects when it can't be reached. */
  async upgradDevice(path: string): Promise<void> {
    log.info('upgradDevice ', path);
    await sendOnce(path, commands.getEnterUpgradeModeCommand());
    upgradingDevices.add(path);
    hidTransport.close(path);
    gamepadHandles.close(path);
  },

  releaseDevice(path: string): void {
    log.info('releaseDevice: ', path);
    upgradingDevices.delete(path);
    loadAgain(path);
  },

  setCalibrationState: (deviceId: string, state: number): void =>
    void deviceEventEmitter.emitDevice('reqSetCalibrationState', deviceId, { deviceId, state }),

  setLightStatus: (deviceId: string, isPlaying: boolean, frameIndex = 0): void =>
    void deviceEventEmitter.emitDevice('reqSetLightStatus', deviceId, { deviceId, isPlaying, frameIndex }),

  saveProfile: (deviceId: string, profile: Profile, profileIndex: ProfileSlot): void =>
    void deviceEventEmitter.emitDevice('saveProfile', deviceId, { deviceId, profile, profileIndex }),

  /** By the interface for games, so many milliseconds long. */
  vibrate(deviceId: string, left: number, right: number, duration: number): Promise<void> {
    const send = (...strengths: [number, number]): Promise<void> =>
      gamepadHandles.writeToGamepadImmediately(deviceId, commands.getVibrationCommand(...strengths));
    clearTimeout(vibrations.get(deviceId));
    const end = (): void => {
      vibrations.delete(deviceId);
      send(0, 0).catch((error) => log.error('vibration not ended', deviceId, error));
    };
    vibrations.set(deviceId, setTimeout(end, duration));
    return send(left, right);
  },

  exitAppMode: (deviceId: string): void => log.info('exitAppMode ', deviceId),

  /** Opens the interface for games. Rejects when that fails. */
  async loadGamePad(device: HidDevice): Promise<void> {
    log.info('loadGamePad', device);
    if (getDeviceProxy(device)) await gamepadHandles.add(device);
    else log.warn('proxy is undefined, skip for loadGamePad');
  },
};
