import type { Port } from '../controllers/ports.ts';
import type { NativeMemory } from '../controllers/native/memory.ts';

export type Value = number | string | Uint8Array | null;

/** A connected controller, which the program addresses by a handle. */
export interface Device extends Pick<Port, 'connection' | 'variant'> {
  /** The library's number for the controller, which is also its `path` on the bench. */
  id: number;
  memory: NativeMemory;
  /** Whether this is the second handle of a controller of build 1, which is only for firmware updates. */
  isForFirmware: boolean;
  /** Reports the progress of a firmware update in per cent, and its status. */
  reportUpdate(progress: number, status: number): void;
}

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
 * The types of the arguments as letters (`cTypes`), and what the function does. It returns a status, or nothing if it
 * has succeeded. Functions that answer yes or no return 1 or 0.
 */
export type ExportedFunction = readonly [
  types: string,
  run: (device: Device, ...values: never[]) => number | void,
];
export type FunctionTable = Readonly<Record<string, ExportedFunction>>;

/** The C types of arguments, by their letters. */
const cTypes: Readonly<Record<string, string>> = {
  b: 'uint8',
  w: 'uint16',
  i: 'int32',
  u: 'uint32',
  s: 'str',
  /** Handles are never dereferenced. */
  h: 'void *',
  /** Blocks of memory: of any length (p), a 32-bit number (n), or a class id of 16 bytes (g). */
  p: 'void *',
  n: 'void *',
  g: 'void *',
};

/** A function that the library calls in the program. The program can only read blocks of bytes until it returns. */
export type Callback = (...values: (number | Uint8Array)[]) => void;

export interface Library {
  names: readonly string[];
  /** Returns the types of a function's arguments as letters. Undefined if there is no such function. */
  typesOf(name: string): string | undefined;
  /** Calls a function on another thread. */
  call(name: string, values: readonly Value[]): Promise<number>;
  /** Calls a function on the main thread, which waits for the result. Throws if that takes too long. */
  callSync(name: string, values: readonly Value[]): number;
}

/** Functions that need no controller. */
type StandaloneFunctions = Readonly<
  Record<string, readonly [types: string, run: (...values: never[]) => number | Promise<number>]>
>;

export const createLibrary = (functions: StandaloneFunctions): Library => {
  const callFunction = (name: string, values: readonly Value[]): number | Promise<number> => {
    const [, run] = functions[name]!;
    return run(...(values as never[]));
  };
  return {
    names: Object.keys(functions),
    typesOf: (name) => functions[name]?.[0],
    call: async (name, values) => callFunction(name, values),
    // Functions that return a promise are never called in this way.
    callSync: (name, values) => callFunction(name, values) as number,
  };
};

/** Makes one library of two. */
export function joinLibraries(first: Library, second: Library): Library {
  const ownerOf = (name: string): Library => (first.names.includes(name) ? first : second);
  return {
    names: [...first.names, ...second.names],
    typesOf: (name) => ownerOf(name).typesOf(name),
    call: (name, values) => ownerOf(name).call(name, values),
    callSync: (name, values) => ownerOf(name).callSync(name, values),
  };
}

/** Throws if the program has declared wrong types, or if the library lacks the function and so has no types for it. */
export function checkTypes(
  name: string,
  typeLetters: string | undefined,
  declaredTypes: readonly string[],
): void {
  if (typeLetters === undefined) throw new Error(`Cannot find function '${name}' in shared library`);
  const rightTypes = [...typeLetters].map((letter) => cTypes[letter]).join(', ');
  if (rightTypes !== declaredTypes.join(', '))
    throw new TypeError(`${name} takes ${rightTypes}, not ${declaredTypes.join(', ')}`);
}

/** Spreads a record over buffers: the first one gets its first bytes. Returns an error status if there is no record. */
export function copyRecord(record: Uint8Array | undefined, ...buffers: Uint8Array[]): number | void {
  if (!record) return status.invalidParam;
  let copiedLength = 0;
  for (const buffer of buffers) {
    buffer.set(record.subarray(copiedLength, copiedLength + buffer.length));
    copiedLength += buffer.length;
  }
}

/** Changes a record, whose new bytes tell its item, such as a key. Returns an error status if there is no record. */
export function writeRecord({ memory, connection }: Device, kind: string, bytes: Uint8Array): number | void {
  const item = bytes[memory.itemPosition(kind)];
  const record = memory.find(kind, item);
  if (!record) return status.invalidParam;
  record.set(bytes.subarray(0, record.length));
  connection.controller.applyProfile();
}

/** What an argument selects: the item of a record, such as a key, or a set of settings. There is only one set. */
type Selector = 'item' | 'set';

/**
 * Creates the functions that read and write a kind of record, such as GetStickCurveHSV(stick, set, buffer) and
 * SetStickCurveHSV(record). `selectors` tells what the arguments before the buffer select: here, ['item', 'set'].
 */
export const recordFunctions = (kind: string, selectors: readonly Selector[] = []): FunctionTable => {
  const itemIndex = selectors.indexOf('item');
  const hasItems = itemIndex !== -1;
  return {
    [`Get${kind}`]: [
      `${'b'.repeat(selectors.length)}p`,
      ({ memory }, ...values: Value[]) => {
        const buffer = values.at(-1) as Uint8Array;
        const item = hasItems ? (values[itemIndex] as number) : undefined;
        return copyRecord(memory.findReadable(kind, item), buffer);
      },
    ],
    [`Set${kind}`]: ['p', (device, record: Uint8Array) => writeRecord(device, kind, record)],
  };
};

/** How many bytes a number has, by the letter of its type. */
const numberLengths: Readonly<Record<string, number>> = { b: 1, w: 2, u: 4 };

/** Converts a number into the bytes of its type. */
function numberBytes(value: number, type: string): Buffer {
  const bytes = Buffer.alloc(numberLengths[type]!);
  bytes.writeUIntLE(value, 0, bytes.length);
  return bytes;
}

/**
 * Creates the functions that read and write a record with an argument for each of its numbers, and not as a whole.
 * `types` has the letter of each number.
 */
export const numberFunctions = (
  kind: string,
  types: string,
  names: { getter: string; setter: string },
): FunctionTable => ({
  [names.getter]: [
    'p'.repeat(types.length),
    ({ memory }, ...buffers: Uint8Array[]) => copyRecord(memory.findReadable(kind), ...buffers),
  ],
  [names.setter]: [
    types,
    (device, ...values: number[]) => {
      const record = Buffer.concat(values.map((value, index) => numberBytes(value, types[index]!)));
      return writeRecord(device, kind, record);
    },
  ],
});

/** Returns a controller's firmware version in two bytes, as the native library does. */
export const controllerVersion = ({ connection: { controller }, memory }: Device): number[] =>
  memory.model.versionBytes(controller.firmware.controller);

/** Returns the bytes of the receiver's firmware version. Empty without a receiver. */
export const receiverVersion = ({ connection: { controller } }: Device): number[] => [
  ...Buffer.from(controller.firmware.receiver ?? '', 'hex'),
];
