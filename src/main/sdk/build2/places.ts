import { SUCCESS } from '../library/status.ts';
import { place, type Place } from '../places.ts';
import type { tovaniZ8M2Binding } from './functions.ts';

export type Library = ReturnType<typeof tovaniZ8M2Binding>;

export const dPad = place<Library>(
  4,
  (library, handle) => library.GetDPadParam(handle),
  (library, handle, bytes) => library.SetDPadParam(handle, bytes),
);
export const gamepad = place<Library>(
  3,
  (library, handle) => library.GetGamepadParam(handle),
  (library, handle, bytes) => library.SetGamepadParam(handle, bytes),
);

/** Numbers of so many bytes, for which there is no record. */
export function numbers<Sizes extends readonly number[]>(
  sizes: Sizes,
  read: (library: Library, handle: number) => Promise<Record<string, number> | null>,
  write: (library: Library, handle: number, ...values: { [Index in keyof Sizes]: number }) => Promise<number>,
): Place<Library> {
  const places = sizes.map((size, index) => ({
    size,
    at: sizes.slice(0, index).reduce((sum, before) => sum + before, 0),
  }));
  const size = sizes.reduce((sum, one) => sum + one, 0);
  return {
    size,
    async read(library, handle) {
      const answer = await read(library, handle);
      const bytes = Buffer.alloc(size);
      places.forEach(({ at, size }, index) =>
        bytes.writeUIntLE(Object.values(answer ?? {})[index] ?? 0, at, size),
      );
      return answer && Uint8Array.from(bytes);
    },
    async write(library, handle, bytes) {
      const values = places.map(({ at, size }) => Buffer.from(bytes).readUIntLE(at, size));
      return (await write(library, handle, ...(values as { [Index in keyof Sizes]: number }))) >= SUCCESS;
    },
  };
}

export const reportRate = numbers(
  [2] as const,
  (library, handle) => library.GetReportRate(handle),
  (library, handle, rate) => library.SetReportRate(handle, rate),
);

interface Command {
  execute: 'executeZ9XS' | 'executeP6S';
  read: readonly number[];
  write: readonly number[];
  /** What it takes to read the record. Its first byte tells which one is meant. */
  question: Uint8Array;
  /** Where the record tells that, too. */
  codeAt?: readonly number[];
}

/** A record that comes and goes with commands of the model's own. */
export const commanded = (
  size: number,
  { execute, read, write, question, codeAt = [0] }: Command,
): Place<Library> => ({
  size,
  read: async (library) => (await library[execute](read, question))?.subarray(0, size) ?? null,
  async write(library, _handle, bytes) {
    const record = bytes.map((byte, at) => (codeAt.includes(at) ? question[0]! : byte));
    return (await library[execute](write, record)) !== null;
  },
});

/** The second byte of the question is a page. There is only one. */
export const stickZ9XS = (stick: number): Place<Library> =>
  commanded(26, {
    execute: 'executeZ9XS',
    read: [52],
    write: [51],
    question: Uint8Array.of(stick, 0),
    codeAt: [0, 2],
  });
export const motionZ9XS = (use: number): Place<Library> =>
  commanded(26, { execute: 'executeZ9XS', read: [50], write: [49], question: Uint8Array.of(use) });
