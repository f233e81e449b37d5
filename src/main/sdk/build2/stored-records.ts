import { SUCCESS } from '../library/status.ts';
import { storedRecord, type StoredRecord } from '../stored-records.ts';
import type { bindBuild2 } from './functions.ts';

export type Library = ReturnType<typeof bindBuild2>;

export const dPad = storedRecord<Library>(
  4,
  (library, handle) => library.GetDPadParam(handle),
  (library, handle, bytes) => library.SetDPadParam(handle, bytes),
);
export const gamepad = storedRecord<Library>(
  3,
  (library, handle) => library.GetGamepadParam(handle),
  (library, handle, bytes) => library.SetGamepadParam(handle, bytes),
);

/** Makes a record of numbers that the library reads and writes as separate values. Sizes are in bytes. */
export function numbersRecord<Sizes extends readonly number[]>(
  sizes: Sizes,
  read: (library: Library, handle: number) => Promise<Record<string, number> | null>,
  write: (library: Library, handle: number, ...values: { [Index in keyof Sizes]: number }) => Promise<number>,
): StoredRecord<Library> {
  const sumOf = (summands: readonly number[]): number => summands.reduce((sum, summand) => sum + summand, 0);
  const numbers = sizes.map((size, index) => ({ size, at: sumOf(sizes.slice(0, index)) }));
  return {
    size: sumOf(sizes),
    async read(library, handle) {
      const answer = await read(library, handle);
      const bytes = Buffer.alloc(sumOf(sizes));
      numbers.forEach(({ at, size }, index) =>
        bytes.writeUIntLE(Object.values(answer ?? {})[index] ?? 0, at, size),
      );
      return answer && Uint8Array.from(bytes);
    },
    async write(library, handle, bytes) {
      const values = numbers.map(({ at, size }) => Buffer.from(bytes).readUIntLE(at, size));
      return (await write(library, handle, ...(values as { [Index in keyof Sizes]: number }))) >= SUCCESS;
    },
  };
}

export const reportRate = numbersRecord(
  [2] as const,
  (library, handle) => library.GetReportRate(handle),
  (library, handle, rate) => library.SetReportRate(handle, rate),
);

interface Commands {
  execute: 'executeZ9XS' | 'executeP6S';
  /** The codes of the command that reads the record. */
  read: readonly number[];
  /** The codes of the command that writes the record. */
  write: readonly number[];
  /** The input of the command that reads. Its first byte is the record's id. */
  query: Uint8Array;
  /** The bytes of the record that hold its id. */
  idAt?: readonly number[];
}

/** A record that is read and written with commands of its model, instead of functions for all models. */
export const commandRecord = (
  size: number,
  { execute, read, write, query, idAt = [0] }: Commands,
): StoredRecord<Library> => ({
  size,
  read: async (library) => (await library[execute](read, query))?.subarray(0, size) ?? null,
  async write(library, _handle, bytes) {
    const identified = bytes.map((byte, at) => (idAt.includes(at) ? query[0]! : byte));
    return (await library[execute](write, identified)) !== null;
  },
});

/** The second byte of the query is the number of a page. The controller has only page 0. */
export const stickZ9XS = (stick: number): StoredRecord<Library> =>
  commandRecord(26, {
    execute: 'executeZ9XS',
    read: [52],
    write: [51],
    query: Uint8Array.of(stick, 0),
    idAt: [0, 2],
  });
export const motionZ9XS = (use: number): StoredRecord<Library> =>
  commandRecord(26, { execute: 'executeZ9XS', read: [50], write: [49], query: Uint8Array.of(use) });
