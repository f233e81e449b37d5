import { deviceEventEmitter } from '../messages/event-channels.ts';
import { rawHidCommandBuilder as commands } from '../hid/common/commands.ts';
import { log } from '../support/log.ts';
import type { HidDevice } from './hid-port.ts';
import { hidTransport } from './hid-transport.ts';
import { getCommanderProxy } from './live-drivers.ts';

/** Paths of the controllers that are taking new firmware; they are not loaded meanwhile. */
const upgradingDevices = new Set<string>();

/** What the rest of the main side asks of a raw-HID controller. */
export const deviceCommander = {
  loadProfile(device: HidDevice): void {
    log.info('loadProfile', device);
    const driver = getCommanderProxy(device);
    if (upgradingDevices.has(device.path)) {
      log.info('取消loadProfile, 升级中的设备:', [...upgradingDevices]);
      deviceEventEmitter.emitDevice('heartBeat', device.path);
      return;
    }
    hidTransport.setLoadProfileStatus(device.path, true);
    driver?.loadProfile?.(device);
  },

  destroyByPath(path: string): void {
    hidTransport.close(path);
    deviceEventEmitter.emit('disconnected', path);
  },

  destroy: (): void => hidTransport.closeAll(),

  async upgradDevice(path: string): Promise<void> {
    log.info('upgradDevice ', path);
    await hidTransport.writeImmediately(path, commands.getEnterUpgradeModeCommand());
    upgradingDevices.delete(path);
    upgradingDevices.add(path);
    hidTransport.close(path);
  },

  releaseDevice(path: string): void {
    log.info('releaseDevice: ', path);
    upgradingDevices.delete(path);
  },

  setFocusStatus: (focused: boolean): void => hidTransport.setFocusStatus(focused),

  setCalibrationState: (deviceId: string, state: number): Promise<void> =>
    hidTransport.writeImmediately(deviceId, commands.getSetCalibrationStateCommand(state)),
};
