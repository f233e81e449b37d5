import { sleep } from '#common/times.ts';
import { log } from '../support/log.ts';
import { deviceModels } from './catalogue/device-models.ts';
import type { ConfigMethod } from './catalogue/types.ts';
import { listHidDevices, sendOnce } from './hid-port.ts';

const MOST_RETRIES = 10;
const BETWEEN_RETRIES = 50;

const isFor =
  ({ Vid, Pid }: ConfigMethod) =>
  ({ vendorId, productId }: { vendorId: number; productId: number }): boolean =>
    vendorId === Vid && productId === Pid;

/** True when there was a controller to send it to. */
async function send(method: ConfigMethod): Promise<boolean> {
  const devices = (await listHidDevices([method.Vid])).filter(isFor(method));
  for (const { path } of devices)
    await sendOnce(path, method.Command).catch((error) => log.error('mode command not sent', path, error));
  return devices.length > 0;
}

/** Gives controllers that start in another mode the command that makes them ready to be set up. */
export const hidModeServices = {
  /** A controller that has just arrived may not be there for a while. */
  async fire(method: ConfigMethod): Promise<void> {
    for (let count = 0; count <= MOST_RETRIES; count++) {
      if (await send(method)) return;
      if (count > 1) log.warn(`cannot find hid device, count: ${count}, try agian`);
      await sleep(BETWEEN_RETRIES);
    }
    log.warn('send hid data failed');
  },

  async fireAllHidDevices(): Promise<void> {
    for (const method of deviceModels.getAllHidMethods()) await send(method);
  },

  methodFor: (device: { vendorId: number; productId: number }): ConfigMethod | undefined =>
    deviceModels.getAllHidMethods().find((method) => isFor(method)(device)),
};
