import type { Port } from '../controllers/ports.ts';
import type { NativeMemory } from '../controllers/native/memory.ts';

export type Value = number | string | Uint8Array | null;

/** A controller behind one of the handles that the program got. */
export interface Device extends Pick<Port, 'connection' | 'connectable'> {
  id: number;
  memory: NativeMemory;
  /** It can have a second handle, which only takes firmware. */
  isForFirmware: boolean;
  /** Tells the program how an update goes on. */
  reportFirmware(progress: number, status: number): void;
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

/** The letters of its types in C, and what it does. Gives a status unless it succeeds, or 1 for yes. */
export type Exported = readonly [types: string, run: (device: Device, ...values: never[]) => number | void];
export type Table = Readonly<Record<string, Exported>>;

const types: Readonly<Record<string, string>> = {
  b: 'uint8',
  w: 'uint16',
  i: 'int32',
  u: 'uint32',
  s: 'str',
  /** A handle, which is not for reading. */
  h: 'void *',
  /** A block of memory: as long as the program made it, or an unsigned number, or an id of 16 bytes. */
  p: 'void *',
  n: 'void *',
  g: 'void *',
};

/** A function of the program. For the time of the call, a block that it gets has an address. */
export type Callback = (...values: (number | Uint8Array)[]) => void;

export interface Library {
  /** Of all functions that it exports. */
  names: readonly string[];
  /** The letters of what one takes. */
  typesOf(name: string): string | undefined;
  call?(name: string, values: readonly Value[]): Promise<number>;
  /** While the program's main thread waits. */
  callHere?(name: string, values: readonly Value[]): number;
}

/** Of functions that find themselves what they are for. */
export const libraryOf = (
  functions: Readonly<
    Record<string, readonly [letters: string, run: (...values: never[]) => number | Promise<number>]>
  >,
): Required<Library> => {
  const callHere = (name: string, values: readonly Value[]): number =>
    functions[name]![1](...(values as never[])) as number;
  return {
    names: Object.keys(functions),
    typesOf: (name) => functions[name]?.[0],
    call: async (name, values) => callHere(name, values),
    callHere,
  };
};

/** Throws unless the library exports the function, with these types. */
export function checkTypes(name: string, letters: string | undefined, given: readonly string[]): void {
  if (letters === undefined) throw new Error(`Cannot find function '${name}' in shared library`);
  const declared = [...letters].map((letter) => types[letter]).join(', ');
  if (declared !== given.join(', '))
    throw new TypeError(`${name} takes ${declared}, not ${given.join(', ')}`);
}

/** Fills the blocks that the program holds out, one after the other. */
export function fill(record: Uint8Array | undefined, ...blocks: Uint8Array[]): number | void {
  if (!record) return status.invalidParam;
  let at = 0;
  for (const block of blocks) block.set(record.subarray(at, (at += block.length)));
}

export function store({ memory, connection }: Device, kind: string, bytes: Uint8Array): number | void {
  const record = memory.find(kind, bytes[memory.placeOf(kind)]);
  if (!record) return status.invalidParam;
  record.set(bytes.subarray(0, record.length));
  connection.controller.followProfile();
}

const isBlock = (value: Value | undefined): value is Uint8Array => value instanceof Uint8Array;

/** A pair that reads and writes one kind of record. `selector` is the place of its number among the values. */
export const recorded = (kind: string, selectors = '', selector = 0): Table => ({
  [`Get${kind}`]: [
    `${selectors}p`,
    ({ memory }, ...values: Value[]) =>
      fill(memory.tell(kind, selectors ? Number(values[selector]) : 0), ...values.filter(isBlock)),
  ],
  [`Set${kind}`]: ['p', (device, record: Uint8Array) => store(device, kind, record)],
});

/** The same for numbers of these sizes. */
export const numbers = (
  name: (verb: string) => string,
  kind: string,
  letters: string,
  sizes: number[],
): Table => ({
  [name('Get')]: [
    sizes.map(() => 'p').join(''),
    ({ memory }, ...blocks: Uint8Array[]) => fill(memory.tell(kind), ...blocks),
  ],
  [name('Set')]: [
    letters,
    (device, ...values: number[]) => {
      const bytes = Buffer.alloc(4);
      let at = 0;
      values.forEach((value, index) => (at = bytes.writeUIntLE(value, at, sizes[index]!)));
      return store(device, kind, bytes);
    },
  ],
});

/** The two bytes of the controller's version, or all that the dongle has. */
export const firmwareBytes = ({ connection: { controller }, memory }: Device, isDongle: boolean): number[] =>
  isDongle
    ? [...Buffer.from(controller.firmware.dongle ?? '', 'hex')]
    : memory.model.version(controller.firmware.controller);
