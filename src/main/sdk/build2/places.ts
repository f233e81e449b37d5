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
  /** What it takes to read the record. */
  question: Uint8Array;
}

/** A record that comes and goes with commands of the model's own. Its first byte tells which one it is. */
export const commanded = (size: number, { execute, read, write, question }: Command): Place<Library> => ({
  size,
  read: async (library) => (await library[execute](read, question))?.subarray(0, size) ?? null,
  write: async (library, _handle, bytes) =>
    (await library[execute](write, bytes.with(0, question[0]!))) !== null,
});

const commandedZ9XS = (size: number, read: number, write: number, ...question: number[]): Place<Library> =>
  commanded(size, {
    execute: 'executeZ9XS',
    read: [read],
    write: [write],
    question: Uint8Array.from(question),
  });

/** The second byte is a page. There is only one. */
export const stickZ9XS = (stick: number) => commandedZ9XS(26, 52, 51, stick, 0);
export const motionZ9XS = (use: number) => commandedZ9XS(26, 50, 49, use);
