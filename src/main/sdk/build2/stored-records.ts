import { SUCCESS } from '../library/status.ts';
import { DEFAULT_SET, storedRecord, type StoredRecord } from '../stored-records.ts';
import type { bindBuild2 } from './functions.ts';

export type Library = ReturnType<typeof bindBuild2>;

export const stickCodes = { Left: 0, Right: 1 };

export const dPad = storedRecord<Library>({
  size: 4,
  read: (library, handle) => library.GetDPadParam(handle),
  write: (library, handle, bytes) => library.SetDPadParam(handle, bytes),
});
export const gamepad = storedRecord<Library>({
  size: 3,
  read: (library, handle) => library.GetGamepadParam(handle),
  write: (library, handle, bytes) => library.SetGamepadParam(handle, bytes),
});

type Numbers<Name extends string> = Record<Name, number>;

/** Returns the bytes of all numbers, in the order of `byteCounts`, and each with its low byte first. */
function joinNumbers<Name extends string>(numbers: Numbers<Name>, byteCounts: Numbers<Name>): Uint8Array {
  const names = Object.keys(byteCounts) as Name[];
  const bytes = names.flatMap((name) => {
    const buffer = Buffer.alloc(byteCounts[name]);
    buffer.writeUIntLE(numbers[name], 0, byteCounts[name]);
    return [...buffer];
  });
  return Uint8Array.from(bytes);
}

/** Returns the numbers from bytes that `joinNumbers` has joined. */
function splitNumbers<Name extends string>(bytes: Uint8Array, byteCounts: Numbers<Name>): Numbers<Name> {
  const buffer = Buffer.from(bytes);
  const numbers: Partial<Numbers<Name>> = {};
  let offset = 0;
  for (const name of Object.keys(byteCounts) as Name[]) {
    numbers[name] = buffer.readUIntLE(offset, byteCounts[name]);
    offset += byteCounts[name];
  }
  return numbers as Numbers<Name>;
}

/**
 * A record of numbers that the library reads and writes as separate values, such as hue, saturation and brightness.
 * `byteCounts` tells how many bytes each number takes, in the order of the record.
 */
export const numbersRecord = <Name extends string>(
  byteCounts: Numbers<Name>,
  read: (library: Library, handle: number) => Promise<Numbers<Name> | null>,
  write: (library: Library, handle: number, numbers: Numbers<Name>) => Promise<number>,
): StoredRecord<Library> => ({
  size: Object.values<number>(byteCounts).reduce((sum, count) => sum + count, 0),
  async read(library, handle) {
    const numbers = await read(library, handle);
    return numbers && joinNumbers(numbers, byteCounts);
  },
  async write(library, handle, bytes) {
    const status = await write(library, handle, splitNumbers(bytes, byteCounts));
    return status >= SUCCESS;
  },
});

export const reportRate = numbersRecord(
  { rate: 2 },
  (library, handle) => library.GetReportRate(handle),
  (library, handle, { rate }) => library.SetReportRate(handle, rate),
);

interface RecordCommands {
  execute: 'executeZ9XS' | 'executeP6S';
  readCodes: readonly number[];
  writeCodes: readonly number[];
  /** The input of the command that reads the record. The id at its begin is, for example, the code of a stick. */
  readInput: Uint8Array;
  idOffsets?: readonly number[];
}

/**
 * Returns a record that the library has no functions for. Commands of the controller's model read and write it.
 * `readInput` begins with the record's id. When the record is written, it must have this id at all `idOffsets`.
 */
export function commandRecord(size: number, commands: RecordCommands): StoredRecord<Library> {
  const { execute, readCodes, writeCodes, readInput, idOffsets = [0] } = commands;
  const [recordId = 0] = readInput;
  // The commands take no handle, as they always reach the model's first controller.
  return {
    size,
    async read(library) {
      const answer = await library[execute](readCodes, readInput);
      return answer && answer.subarray(0, size);
    },
    async write(library, _handle, bytes) {
      const bytesWithId = Uint8Array.from(bytes);
      for (const offset of idOffsets) bytesWithId[offset] = recordId;
      const answer = await library[execute](writeCodes, bytesWithId);
      return answer !== null;
    },
  };
}

/** The settings of a stick. A written record has the stick's code twice. */
export const stickZ9XS = (stickCode: number): StoredRecord<Library> =>
  commandRecord(26, {
    execute: 'executeZ9XS',
    readCodes: [52],
    writeCodes: [51],
    readInput: Uint8Array.of(stickCode, DEFAULT_SET),
    idOffsets: [0, 2],
  });
export const motionZ9XS = (useCode: number): StoredRecord<Library> =>
  commandRecord(26, {
    execute: 'executeZ9XS',
    readCodes: [50],
    writeCodes: [49],
    readInput: Uint8Array.of(useCode),
  });
