import { sendOnce } from '../devices/hid-port.ts';
import { loadAgain } from '../devices/hot-plug.ts';
import { upgradingDevices } from '../devices/load-device.ts';
import { log } from '../support/log.ts';
import { rawHidCommandBuilder as commands } from './protocol/commands.ts';
import { hidTransport } from './protocol/hid-transport.ts';

/** What the rest of the main side asks of a raw-HID controller, past its driver. */
export const deviceCommander = {
  /** The controller takes new firmware; its driver gives it up. Rejects when it can't be reached. */
  async upgradDevice(path: string): Promise<void> {
    log.info('upgradDevice ', path);
    await sendOnce(path, commands.getEnterUpgradeModeCommand());
    upgradingDevices.add(path);
    hidTransport.close(path);
  },

  releaseDevice(path: string): void {
    log.info('releaseDevice: ', path);
    upgradingDevices.delete(path);
    loadAgain(path);
  },

  setCalibrationState: (deviceId: string, state: number): Promise<void> =>
    hidTransport.writeImmediately(deviceId, commands.getSetCalibrationStateCommand(state)),
};
