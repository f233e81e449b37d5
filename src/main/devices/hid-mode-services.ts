import { sleep } from '#common/times.ts';
import { log } from '../support/log.ts';
import { deviceModels } from './catalogue/device-models.ts';
import type { ConfigMethod } from './catalogue/types.ts';
import { listHidDevices, sendOnce } from './hid-port.ts';

/** How often the search for a controller's HID interface is repeated after the first one. */
const MAX_RETRIES = 10;
/** The pause between two searches, in milliseconds. */
const RETRY_PAUSE = 50;

interface UsbIds {
  vendorId: number;
  productId: number;
}

/** True if devices with these USB ids need this command before they can be configured. */
const isCommandFor = ({ vendorId, productId }: UsbIds, { Vid, Pid }: ConfigMethod): boolean =>
  vendorId === Vid && productId === Pid;

/**
 * Switches all connected controllers that need this command into the mode in which they can be configured. Returns true
 * if there were any, even if sending has failed: only a controller that wasn't found is worth another search.
 */
async function sendToConnected(modeCommand: ConfigMethod): Promise<boolean> {
  const devicesOfVendor = await listHidDevices([modeCommand.Vid]);
  const devices = devicesOfVendor.filter((device) => isCommandFor(device, modeCommand));
  for (const { path } of devices)
    await sendOnce(path, modeCommand.Command).catch((error) =>
      log.error('mode command not sent', path, error),
    );
  return devices.length > 0;
}

/**
 * Sends mode commands: they switch controllers into the mode in which they can be configured. The catalogue has such
 * commands for models that start in another mode. So far, no model does.
 */
export const hidModeServices = {
  /** Sends the command to a controller that has just connected. Its HID interface can take a moment to appear. */
  async fire(modeCommand: ConfigMethod): Promise<void> {
    for (let retries = 0; retries <= MAX_RETRIES; retries++) {
      const isFound = await sendToConnected(modeCommand);
      if (isFound) return;
      // The first searches can simply be too early, so they aren't worth a warning.
      if (retries > 1) log.warn(`cannot find hid device, count: ${retries}, try agian`);
      await sleep(RETRY_PAUSE);
    }
    log.warn('send hid data failed');
  },

  /** Switches the controllers that are already connected into the mode in which they can be configured. */
  async fireAllHidDevices(): Promise<void> {
    for (const modeCommand of deviceModels.getAllHidMethods()) await sendToConnected(modeCommand);
  },

  /** The command that switches this device into the mode in which it can be configured. Undefined if it needs none. */
  commandFor: (device: UsbIds): ConfigMethod | undefined =>
    deviceModels.getAllHidMethods().find((modeCommand) => isCommandFor(device, modeCommand)),
};
