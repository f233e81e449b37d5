import type {} from '#ui/core/platform.ts';
import { expect } from 'vitest';
import type { PayloadArguments, RequestName } from '#common/messages.ts';
import type { DeviceRecord } from '#common/records/device.ts';
import { controllersOf, type Controller } from '../../tools/programs/controllers.ts';
import { shownDevices } from '../../tools/programs/page-store.ts';
import { maxWait } from './max-wait.ts';
import type { Program } from './program.ts';

export { controllersOf, type Controller };

/** The devices in the page's replica. What a test finds there has gone all the way from the controller to the page. */
export const devices = ({ window }: Program): Promise<DeviceRecord[]> => shownDevices(window);

/** Plugs in a controller that has these faults from the start. */
export async function plugInFaulty(program: Program, model: string, faults: object): Promise<Controller> {
  const bench = controllersOf(program);
  const { id } = await bench.plugIn(model);
  await bench.unplug(id);
  await bench.faults(id, faults);
  return bench.plugIn(model);
}

/** Waits until the page lists this many controllers, and returns them. */
export async function waitForDevices(program: Program, count: number): Promise<DeviceRecord[]> {
  // Controllers are read in parallel, so each one takes longer if there are more.
  const timeout = Math.max(1, count / 2) * maxWait;
  await expect.poll(async () => (await devices(program)).length, { timeout }).toBe(count);
  return devices(program);
}

/** Sends a request to the main side, as the pages do. */
export const send = <Name extends RequestName>(
  { window }: Program,
  name: Name,
  ...payload: PayloadArguments<Name>
): Promise<void> =>
  window.evaluate(([request, value]) => globalThis.window.velkora.send(request as 'LedSyncRequest', value), [
    name,
    payload[0],
  ] as const);
