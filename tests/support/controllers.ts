import type {} from '#ui/core/platform.ts';
import { expect } from 'vitest';
import type { PayloadArguments, RequestName } from '#common/messages.ts';
import type { DeviceRecord } from '#common/records/device.ts';
import type { Program } from './program.ts';

export interface Controller {
  id: string;
  /** The program knows the device under it. */
  path: string;
}

/** Asks the page's side for the state, so what it gives has made the whole way. */
export const devices = ({ window }: Program): Promise<DeviceRecord[]> =>
  window.evaluate(async () => (await globalThis.window.velkora.ask('StoreConnectRequest')).AppModel.Devices);

/** Waits until so many controllers are listed, and gives them. */
export async function loaded(program: Program, count: number): Promise<DeviceRecord[]> {
  await expect.poll(async () => (await devices(program)).length).toBe(count);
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

/** The simulated controllers of a program, moved and looked at from outside. */
export const controllersOf = ({ control }: Program) => {
  const at = (id: string, part: string): string => `/controllers/${encodeURIComponent(id)}/${part}`;
  /** Reports that it got, in hexadecimal. */
  const received = async (id: string): Promise<string[]> =>
    (await control<{ reports: { bytes: string }[] }>(at(id, 'log'))).reports.map(({ bytes }) => bytes);
  return {
    list: () => control<[Controller, ...Controller[]]>('/controllers'),
    plugIn: (model: string, more: object = {}) => control<Controller>('/controllers', { model, ...more }),
    unplug: (id: string) => control(`/controllers/${encodeURIComponent(id)}`, undefined, 'DELETE'),
    input: (id: string, movement: object) => control(at(id, 'input'), movement),
    change: (id: string, change: object) => control(at(id, 'change'), change),
    faults: (id: string, faults: object) => control(at(id, 'faults'), faults),
    image: async (id: string, slot: string | number) =>
      Buffer.from((await control<{ bytes: string }>(at(id, `image/${slot}`))).bytes, 'hex'),
    received,
    /** The reports that changed its images. */
    writes: async (id: string) => (await received(id)).filter((report) => report.startsWith('0f03')),
  };
};
