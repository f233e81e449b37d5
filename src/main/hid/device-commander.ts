import type { Profile, ProfileSlot } from '#common/records/profile.ts';
import { sendOnce, type HidDevice } from '../devices/hid-port.ts';
import { reloadDevice } from '../devices/hot-plug.ts';
import { getDeviceProxy } from '../devices/live-drivers.ts';
import { upgradingDevices } from '../devices/load-device.ts';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { log } from '../support/log.ts';
import { rawHidCommandBuilder as commands } from './protocol/commands.ts';
import { gamepadHandles } from './protocol/gamepad-handles.ts';
import { hidTransport } from './protocol/hid-transport.ts';

/** The timers that end vibrations, by device id. */
const vibrationTimers = new Map<string, NodeJS.Timeout>();

/** Controls a raw-HID controller from outside its driver. */
export const deviceCommander = {
  /** Puts the controller into its upgrade mode and closes it. Rejects when it can't be reached. */
  async upgradDevice(path: string): Promise<void> {
    log.info('upgradDevice ', path);
    await sendOnce(path, commands.getEnterUpgradeModeCommand());
    upgradingDevices.add(path);
    hidTransport.close(path);
    gamepadHandles.close(path);
  },

  /** Call after an upgrade: the controller is loaded again. */
  releaseDevice(path: string): void {
    log.info('releaseDevice: ', path);
    upgradingDevices.delete(path);
    reloadDevice(path);
  },

  setCalibrationState: (deviceId: string, state: number): void =>
    void deviceEventEmitter.emitDevice('reqSetCalibrationState', deviceId, { deviceId, state }),

  setLightStatus: (deviceId: string, isPlaying: boolean, frameIndex = 0): void =>
    void deviceEventEmitter.emitDevice('reqSetLightStatus', deviceId, { deviceId, isPlaying, frameIndex }),

  saveProfile: (deviceId: string, profile: Profile, profileIndex: ProfileSlot): void =>
    void deviceEventEmitter.emitDevice('saveProfile', deviceId, { deviceId, profile, profileIndex }),

  /** Vibrates through the gamepad interface. The duration is in milliseconds. */
  vibrate(deviceId: string, left: number, right: number, duration: number): Promise<void> {
    const send = (...strengths: [number, number]): Promise<void> =>
      gamepadHandles.writeToGamepadImmediately(deviceId, commands.getVibrationCommand(...strengths));
    clearTimeout(vibrationTimers.get(deviceId));
    const stop = (): void => {
      vibrationTimers.delete(deviceId);
      send(0, 0).catch((error) => log.error('vibration not ended', deviceId, error));
    };
    vibrationTimers.set(deviceId, setTimeout(stop, duration));
    return send(left, right);
  },

  exitAppMode: (deviceId: string): void => log.info('exitAppMode ', deviceId),

  /** Opens the gamepad interface. Rejects when that fails. */
  async loadGamePad(device: HidDevice): Promise<void> {
    log.info('loadGamePad', device);
    if (getDeviceProxy(device)) await gamepadHandles.add(device);
    else log.warn('proxy is undefined, skip for loadGamePad');
  },
};
