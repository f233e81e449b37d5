import type { Port } from '../controllers/ports.ts';
import type { NativeMemory } from '../controllers/native/memory.ts';

/** An argument of a native function. */
export type Value = number | string | Uint8Array | null;

/** A connected controller, as the program knows it by a handle. */
export interface Device extends Pick<Port, 'connection' | 'variant'> {
  id: number;
  memory: NativeMemory;
  /** True for a second handle that some controllers have, which is only for firmware updates. */
  isForFirmware: boolean;
  /** Reports the progress of a firmware update to the program. */
  reportFirmware(progress: number, status: number): void;
}

/** The status codes of the controllers' native library. */
export const status = {
  started: 1,
  success: 0,
  invalidParam: -1,
  invalidDevice: -10,
  readFailed: -12,
  updateFailed: -13,
  notFound: -16,
};

/**
 * A function of the native library: the types of its arguments as letters, and what it does with a device. It returns a
 * status, or nothing if it has succeeded. Functions that answer yes or no return 1 or 0.
 */
export type ExportedFunction = readonly [
  types: string,
  run: (device: Device, ...values: never[]) => number | void,
];
export type FunctionTable = Readonly<Record<string, ExportedFunction>>;

/** The C types that the letters stand for. */
const cTypes: Readonly<Record<string, string>> = {
  b: 'uint8',
  w: 'uint16',
  i: 'int32',
  u: 'uint32',
  s: 'str',
  /** A handle, which is never dereferenced. */
  h: 'void *',
  /** Blocks of memory: of any length (p), a 32-bit number (n), or a class id of 16 bytes (g). */
  p: 'void *',
  n: 'void *',
  g: 'void *',
};

/** A callback of the program. A byte block that it gets is only valid during the call. */
export type Callback = (...values: (number | Uint8Array)[]) => void;

/** A simulated native library. Some can only be called in one of the two ways. */
export interface Library {
  /** The names of all exported functions. */
  names: readonly string[];
  /** The types of a function's arguments, as letters. Undefined if there is no such function. */
  typesOf(name: string): string | undefined;
  call?(name: string, values: readonly Value[]): Promise<number>;
  /** Calls a function synchronously. The program's main thread waits for it. */
  callSync?(name: string, values: readonly Value[]): number;
}

/** Creates a library from functions that don't belong to a device. */
export const createLibrary = (
  functions: Readonly<
    Record<string, readonly [types: string, run: (...values: never[]) => number | Promise<number>]>
  >,
): Required<Library> => {
  const callSync = (name: string, values: readonly Value[]): number =>
    functions[name]![1](...(values as never[])) as number;
  return {
    names: Object.keys(functions),
    typesOf: (name) => functions[name]?.[0],
    call: async (name, values) => callSync(name, values),
    callSync,
  };
};

/** Throws if the library doesn't export the function, or if it is declared with other types. */
export function checkTypes(
  name: string,
  typeLetters: string | undefined,
  usedTypes: readonly string[],
): void {
  if (typeLetters === undefined) throw new Error(`Cannot find function '${name}' in shared library`);
  const declaredTypes = [...typeLetters].map((letter) => cTypes[letter]).join(', ');
  if (declaredTypes !== usedTypes.join(', '))
    throw new TypeError(`${name} takes ${declaredTypes}, not ${usedTypes.join(', ')}`);
}

/** Copies a record into the program's buffers, one after the other. Fails if there is no record. */
export function copyRecord(record: Uint8Array | undefined, ...buffers: Uint8Array[]): number | void {
  if (!record) return status.invalidParam;
  let at = 0;
  for (const buffer of buffers) buffer.set(record.subarray(at, (at += buffer.length)));
}

/** Overwrites the record that has the same item number as these bytes. */
export function writeRecord({ memory, connection }: Device, kind: string, bytes: Uint8Array): number | void {
  const record = memory.find(kind, bytes[memory.itemPosition(kind)]);
  if (!record) return status.invalidParam;
  record.set(bytes.subarray(0, record.length));
  connection.controller.followProfile();
}

const isBuffer = (value: Value | undefined): value is Uint8Array => value instanceof Uint8Array;

/**
 * The two functions that read and write one kind of record. If there are several records, the getter takes further
 * arguments of these types, and the one at `itemIndex` is the number of the item.
 */
export const recordFunctions = (kind: string, furtherTypes = '', itemIndex = 0): FunctionTable => ({
  [`Get${kind}`]: [
    `${furtherTypes}p`,
    ({ memory }, ...values: Value[]) => {
      const item = furtherTypes ? Number(values[itemIndex]) : 0;
      return copyRecord(memory.findReadable(kind, item), ...values.filter(isBuffer));
    },
  ],
  [`Set${kind}`]: ['p', (device, record: Uint8Array) => writeRecord(device, kind, record)],
});

/** The two functions that read and write a record as separate numbers of these sizes, in bytes. */
export const numberFunctions = (
  name: (verb: string) => string,
  kind: string,
  typeLetters: string,
  sizes: number[],
): FunctionTable => ({
  [name('Get')]: [
    sizes.map(() => 'p').join(''),
    ({ memory }, ...buffers: Uint8Array[]) => copyRecord(memory.findReadable(kind), ...buffers),
  ],
  [name('Set')]: [
    typeLetters,
    (device, ...values: number[]) => {
      const bytes = Buffer.alloc(4);
      let at = 0;
      values.forEach((value, index) => (at = bytes.writeUIntLE(value, at, sizes[index]!)));
      return writeRecord(device, kind, bytes);
    },
  ],
});

/**
 * The firmware version as the native library returns it: two bytes for a controller, and all that there are for a
 * dongle.
 */
export const firmwareBytes = ({ connection: { controller }, memory }: Device, isDongle: boolean): number[] =>
  isDongle
    ? [...Buffer.from(controller.firmware.dongle ?? '', 'hex')]
    : memory.model.version(controller.firmware.controller);
