import { sleep } from '../../src/common/times.ts';
import type { BenchProgram } from './bench-program.ts';

/** How long a thumb needs from one press to the next, in ms. */
const PRESS_INTERVAL = 100;

export interface Controller {
  /** The id by which the bench knows the controller. */
  id: string;
  /** The id by which the program knows the controller. */
  path: string;
}

/** The first bytes of a report that writes a part of an image, in hexadecimal. */
const WRITE_COMMAND = '0f03';

interface Report {
  /** In ms since 1970. */
  time: number;
  /** In hexadecimal. */
  bytes: string;
}

interface Vibration {
  left: number;
  right: number;
}

/** Functions that use, change and inspect simulated controllers. `bench/README.md` explains their requests. */
export const controllersOf = ({ control }: Pick<BenchProgram, 'control'>) => {
  const requestPath = (id: string, part: string): string => `/controllers/${encodeURIComponent(id)}/${part}`;
  const receivedReports = async (id: string): Promise<Report[]> =>
    (await control<{ reports: Report[] }>(requestPath(id, 'log'))).reports;
  return {
    list: () => control<[Controller, ...Controller[]]>('/controllers'),
    plugIn: (model: string, options: object = {}) =>
      control<Controller>('/controllers', { model, ...options }),
    unplug: (id: string) => control(`/controllers/${encodeURIComponent(id)}`, undefined, 'DELETE'),
    /** Presses or releases keys, or moves sticks and triggers. They stay so until another call. */
    input: (id: string, movement: object) => control(requestPath(id, 'input'), movement),
    /** Presses and releases the keys one after the other, too fast for any key to repeat. */
    tap: async (id: string, ...keys: string[]) => {
      for (const key of keys) {
        await control(requestPath(id, 'input'), { tap: [key] });
        const isB = key === 'CIR';
        // Worn keys send a press twice, so the program ignores a second press of B that follows at once.
        if (isB) await sleep(PRESS_INTERVAL);
      }
    },
    /** Lets a wireless controller sleep: until its next input, it sends nothing, and commands to it get lost. */
    sleep: (id: string) => control(requestPath(id, 'sleep'), {}),
    /** Changes stored bytes as the player would on the controller. */
    change: (id: string, change: object) => control(requestPath(id, 'change'), change),
    /** Sets the faults that the controller simulates from now on, such as lost replies. `{}` ends them. */
    faults: (id: string, faults: object) => control(requestPath(id, 'faults'), faults),
    /** The image of a slot. `slot` is 1 to 4, `Shift` or `Light`. */
    image: async (id: string, slot: string | number) =>
      Buffer.from((await control<{ bytes: string }>(requestPath(id, `image/${slot}`))).bytes, 'hex'),
    /** All records of a controller with a native library, in hexadecimal, by their names. */
    records: (id: string) => control<Record<string, string>>(requestPath(id, 'memory')),
    /** How long the program took for each of the last input reports, in µs. */
    timing: async (id: string) =>
      (await control<{ microseconds: number[] }>(requestPath(id, 'timing'))).microseconds,
    vibration: async (id: string) =>
      (await control<{ vibration: Vibration[] }>(requestPath(id, 'log'))).vibration,
    received: async (id: string) => (await receivedReports(id)).map(({ bytes }) => bytes),
    /** The received reports that changed an image. */
    writes: async (id: string) =>
      (await receivedReports(id)).filter(({ bytes }) => bytes.startsWith(WRITE_COMMAND)),
  };
};
