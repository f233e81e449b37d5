import { basename } from 'node:path';
import { libraries, systemLibraries } from './libraries.ts';
import { checkTypes, type Callback, type Value } from './sdk/exported.ts';

/** What the program has put somewhere for a library to find. */
const memory = new Map<number, unknown>();
let lastAddress = 0x1000;

function keep(value: unknown): bigint {
  memory.set((lastAddress += 16), value);
  return BigInt(lastAddress);
}

/** Where a callback finds the block that it gets. */
const BLOCK = 0x10000000;
let block: Uint8Array = new Uint8Array();

function callbackAt(address: number): Callback | undefined {
  const callback = memory.get(address) as ((...values: number[]) => void) | undefined;
  return (
    callback &&
    ((...values) =>
      callback(...values.map((value) => (typeof value === 'number' ? value : ((block = value), BLOCK)))))
  );
}

export const extension = '.dll';
export const config = (): unknown => ({});
export const proto = (_convention: string, _result: string, types: string[]): unknown => ({ types });
export const pointer = (type: unknown): unknown => type;
export const register = (callback: (...values: number[]) => void): bigint => keep(callback);
export const alloc = (): bigint => keep('');
export const encode = (address: bigint, _type: string, text: string): void =>
  void memory.set(Number(address), text);
export const decode = {
  string16: (address: bigint): string =>
    Buffer.from(block.subarray(Number(address) - BLOCK))
      .toString('utf16le')
      .split('\0')[0]!,
};

type Completion = (error: unknown, result?: number) => void;

let searchesFolder = false;

/** Of this one, the program only asks that the others are found. */
const kernel = {
  func: () => () => {
    searchesFolder = true;
    return 1;
  },
};

/** Knows the libraries that are simulated, wherever they are looked for. */
export function load(file: string): unknown {
  if (file === 'kernel32.dll') return kernel;
  const name = basename(file, extension);
  const library = (systemLibraries[name] ?? (searchesFolder ? libraries[name] : undefined))?.(callbackAt);
  if (!library) throw new Error('Failed to load shared library: The specified module could not be found.');
  return {
    func(_convention: string, name: string, _result: string, types: string[]) {
      checkTypes(name, library.typesOf(name), types);
      const callHere = (...values: Value[]): number => library.callHere!(name, values);
      return Object.assign(callHere, {
        async(...given: [...values: Value[], done: Completion]): void {
          const done = given.at(-1) as Completion;
          library.call!(name, given.slice(0, -1) as Value[]).then((result) => done(null, result), done);
        },
      });
    },
  };
}
