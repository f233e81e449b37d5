import type { Profile, ProfileSlot } from '#common/records/profile.ts';
import { sendOnce, type HidDevice } from '../devices/hid-port.ts';
import { reloadDevice } from '../devices/hot-plug.ts';
import { getDeviceProxy } from '../devices/live-drivers.ts';
import { upgradingDevices } from '../devices/load-device.ts';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { log } from '../support/log.ts';
import { rawHidCommandBuilder as reports } from './protocol/commands.ts';
import { gamepadHandles } from './protocol/gamepad-handles.ts';
import { hidTransport } from './protocol/hid-transport.ts';

const vibrationTimers = new Map<string, NodeJS.Timeout>();

/** Commands to controllers, for code that has no access to their drivers. */
export const deviceCommander = {
  /**
   * Puts a controller into upgrade mode, where it waits for firmware. The program doesn't read it again before
   * `releaseDevice` is called.
   */
  async upgradDevice(path: string): Promise<void> {
    log.info('upgradDevice ', path);
    await sendOnce(path, reports.getEnterUpgradeModeCommand());
    upgradingDevices.add(path);
    hidTransport.close(path);
    gamepadHandles.close(path);
  },

  /** Makes the program read the controller again. Call when its upgrade has ended, whether it succeeded or failed. */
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

  /**
   * Makes a controller vibrate for `duration` milliseconds. `left` and `right` are the strengths of its motors, from 0
   * (off) to 255.
   */
  vibrate(deviceId: string, left: number, right: number, duration: number): Promise<void> {
    const setMotors = (leftStrength: number, rightStrength: number): Promise<void> => {
      const report = reports.getVibrationCommand(leftStrength, rightStrength);
      return gamepadHandles.writeToGamepadImmediately(deviceId, report);
    };
    const stop = (): void => {
      vibrationTimers.delete(deviceId);
      setMotors(0, 0).catch((error) => log.error('vibration not ended', deviceId, error));
    };
    // The timer of an earlier vibration would stop the new vibration too soon.
    clearTimeout(vibrationTimers.get(deviceId));
    vibrationTimers.set(deviceId, setTimeout(stop, duration));
    return setMotors(left, right);
  },

  /** Only logs the request, as controllers have no command for it. */
  exitAppMode: (deviceId: string): void => log.info('exitAppMode ', deviceId),

  /** Opens the interface through which games use a controller, if a driver serves the controller's model. */
  async loadGamePad(device: HidDevice): Promise<void> {
    log.info('loadGamePad', device);
    if (getDeviceProxy(device)) await gamepadHandles.open(device);
    else log.warn('proxy is undefined, skip for loadGamePad');
  },
};
