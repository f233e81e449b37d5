import type {} from '#ui/core/platform.ts';
import { expect } from 'vitest';
import type { PayloadArguments, RequestName } from '#common/messages.ts';
import type { DeviceRecord } from '#common/records/device.ts';
import { controllersOf, type Controller } from '../../tools/programs/controllers.ts';
import { shownDevices } from '../../tools/programs/page-store.ts';
import { patience } from './patience.ts';
import type { Program } from './program.ts';

export { controllersOf, type Controller };

/** From the page's copy of the state, so what it gives has made the whole way. */
export const devices = ({ window }: Program): Promise<DeviceRecord[]> => shownDevices(window);

/** Plugs one in that misbehaves from the start. */
export async function plugInFaulty(program: Program, model: string, faults: object): Promise<Controller> {
  const bench = controllersOf(program);
  const { id } = await bench.plugIn(model);
  await bench.unplug(id);
  await bench.faults(id, faults);
  return bench.plugIn(model);
}

/** Waits until so many controllers are listed, and gives them. */
export async function loaded(program: Program, count: number): Promise<DeviceRecord[]> {
  // They are read side by side, which takes each of them longer.
  const timeout = Math.max(1, count / 2) * patience;
  await expect.poll(async () => (await devices(program)).length, { timeout }).toBe(count);
  return devices(program);
}

/** Sends a request as the pages do. */
export const send = <Name extends RequestName>(
  { window }: Program,
  name: Name,
  ...payload: PayloadArguments<Name>
): Promise<void> =>
  window.evaluate(([request, value]) => globalThis.window.velkora.send(request as 'LedSyncRequest', value), [
    name,
    payload[0],
  ] as const);
