import { sleep } from '../../src/common/times.ts';
import type { BenchProgram } from './bench-program.ts';

/** From one press to the next, in ms. */
const THUMB = 100;

export interface Controller {
  id: string;
  /** The program knows the device under it. */
  path: string;
}

interface Report {
  time: number;
  /** In hexadecimal. */
  bytes: string;
}

interface Vibration {
  left: number;
  right: number;
}

/** The simulated controllers of a program on the bench, moved and looked at from outside. */
export const controllersOf = ({ control }: Pick<BenchProgram, 'control'>) => {
  const at = (id: string, part: string): string => `/controllers/${encodeURIComponent(id)}/${part}`;
  const reports = async (id: string): Promise<Report[]> =>
    (await control<{ reports: Report[] }>(at(id, 'log'))).reports;
  return {
    list: () => control<[Controller, ...Controller[]]>('/controllers'),
    plugIn: (model: string, more: object = {}) => control<Controller>('/controllers', { model, ...more }),
    unplug: (id: string) => control(`/controllers/${encodeURIComponent(id)}`, undefined, 'DELETE'),
    input: (id: string, movement: object) => control(at(id, 'input'), movement),
    /**
     * However busy the machine is, none of them is held long enough to repeat. The next one comes no sooner than a
     * thumb's: a key that goes down again at once has only bounced.
     */
    tap: async (id: string, ...keys: string[]) => {
      for (const key of keys) {
        await control(at(id, 'input'), { tap: [key] });
        if (key === 'CIR') await sleep(THUMB);
      }
    },
    /** Until its next input. */
    sleep: (id: string) => control(at(id, 'sleep'), {}),
    change: (id: string, change: object) => control(at(id, 'change'), change),
    faults: (id: string, faults: object) => control(at(id, 'faults'), faults),
    image: async (id: string, slot: string | number) =>
      Buffer.from((await control<{ bytes: string }>(at(id, `image/${slot}`))).bytes, 'hex'),
    /** The records of one with a native library, by their names. */
    records: (id: string) => control<Record<string, string>>(at(id, 'memory')),
    /** How many microseconds the program took with each of the last input reports. */
    timing: async (id: string) => (await control<{ microseconds: number[] }>(at(id, 'timing'))).microseconds,
    /** What its motors were told, from the first to the last. */
    vibration: async (id: string) => (await control<{ vibration: Vibration[] }>(at(id, 'log'))).vibration,
    /** Reports that it got, in hexadecimal. */
    received: async (id: string) => (await reports(id)).map(({ bytes }) => bytes),
    /** The reports that changed its images. */
    writes: async (id: string) => (await reports(id)).filter(({ bytes }) => bytes.startsWith('0f03')),
  };
};
