import { sleep } from '../../src/common/times.ts';
import type { BenchProgram } from './bench-program.ts';

/** How long a thumb needs from one press to the next, in ms. */
const PRESS_INTERVAL = 100;

/** A simulated controller. */
export interface Controller {
  id: string;
  /** The id that the program has for the device. */
  path: string;
}

interface Report {
  time: number;
  /** The content of the report, in hexadecimal. */
  bytes: string;
}

interface Vibration {
  left: number;
  right: number;
}

/** Requests to the bench that use, change and inspect its simulated controllers. */
export const controllersOf = ({ control }: Pick<BenchProgram, 'control'>) => {
  const requestPath = (id: string, part: string): string => `/controllers/${encodeURIComponent(id)}/${part}`;
  const reports = async (id: string): Promise<Report[]> =>
    (await control<{ reports: Report[] }>(requestPath(id, 'log'))).reports;
  return {
    list: () => control<[Controller, ...Controller[]]>('/controllers'),
    plugIn: (model: string, more: object = {}) => control<Controller>('/controllers', { model, ...more }),
    unplug: (id: string) => control(`/controllers/${encodeURIComponent(id)}`, undefined, 'DELETE'),
    input: (id: string, movement: object) => control(requestPath(id, 'input'), movement),
    /**
     * Presses and releases the keys one after the other. However busy the machine is, no key is held long enough to
     * repeat. After B, this waits as long as a thumb would, since the program ignores a B that only bounces.
     */
    tap: async (id: string, ...keys: string[]) => {
      for (const key of keys) {
        await control(requestPath(id, 'input'), { tap: [key] });
        if (key === 'CIR') await sleep(PRESS_INTERVAL);
      }
    },
    /** Lets the controller sleep until its next input. */
    sleep: (id: string) => control(requestPath(id, 'sleep'), {}),
    change: (id: string, change: object) => control(requestPath(id, 'change'), change),
    faults: (id: string, faults: object) => control(requestPath(id, 'faults'), faults),
    image: async (id: string, slot: string | number) =>
      Buffer.from((await control<{ bytes: string }>(requestPath(id, `image/${slot}`))).bytes, 'hex'),
    /** All records of a controller with a native library, by their names. */
    records: (id: string) => control<Record<string, string>>(requestPath(id, 'memory')),
    /** How long the program took for each of the last input reports, in µs. */
    timing: async (id: string) =>
      (await control<{ microseconds: number[] }>(requestPath(id, 'timing'))).microseconds,
    /** All vibration commands that the controller has received, the oldest first. */
    vibration: async (id: string) =>
      (await control<{ vibration: Vibration[] }>(requestPath(id, 'log'))).vibration,
    /** All reports that the controller has received, in hexadecimal. */
    received: async (id: string) => (await reports(id)).map(({ bytes }) => bytes),
    /** The received reports that changed an image. */
    writes: async (id: string) => (await reports(id)).filter(({ bytes }) => bytes.startsWith('0f03')),
  };
};
