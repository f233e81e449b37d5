import { sleep } from '#common/times.ts';
import { log } from '../support/log.ts';
import { deviceModels } from './catalogue/device-models.ts';
import type { ConfigMethod } from './catalogue/types.ts';
import { listHidDevices, sendOnce } from './hid-port.ts';

const MAX_RETRIES = 10;
/** In milliseconds. */
const RETRY_PAUSE = 50;

const matches =
  ({ Vid, Pid }: ConfigMethod) =>
  ({ vendorId, productId }: { vendorId: number; productId: number }): boolean =>
    vendorId === Vid && productId === Pid;

/** Sends the command to all controllers that need it. Returns false if none is connected. */
async function send(method: ConfigMethod): Promise<boolean> {
  const devices = (await listHidDevices([method.Vid])).filter(matches(method));
  for (const { path } of devices)
    await sendOnce(path, method.Command).catch((error) => log.error('mode command not sent', path, error));
  return devices.length > 0;
}

/** Switches controllers that start in another mode to the one in which they can be configured. */
export const hidModeServices = {
  /** Retries until a controller is found: after it is plugged in, its HID interface takes a moment to appear. */
  async fire(method: ConfigMethod): Promise<void> {
    for (let count = 0; count <= MAX_RETRIES; count++) {
      if (await send(method)) return;
      if (count > 1) log.warn(`cannot find hid device, count: ${count}, try agian`);
      await sleep(RETRY_PAUSE);
    }
    log.warn('send hid data failed');
  },

  /** For controllers that are already connected. */
  async fireAllHidDevices(): Promise<void> {
    for (const method of deviceModels.getAllHidMethods()) await send(method);
  },

  methodFor: (device: { vendorId: number; productId: number }): ConfigMethod | undefined =>
    deviceModels.getAllHidMethods().find((method) => matches(method)(device)),
};
