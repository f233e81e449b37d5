import { basename } from 'node:path';
import { libraries, systemLibraries } from './libraries.ts';
import { checkTypes, type Callback, type Value } from './sdk/exported.ts';

/** The callbacks and texts that the program has stored for the libraries, by simulated addresses. */
const valuesByAddress = new Map<number, unknown>();
let lastAddress = 0x1000;

function allocate(value: unknown): bigint {
  valuesByAddress.set((lastAddress += 16), value);
  return BigInt(lastAddress);
}

/** The simulated address of the byte block that the latest callback has received. */
const BLOCK_ADDRESS = 0x10000000;
let callbackBlock: Uint8Array = new Uint8Array();

/** Finds a callback of the program. Byte blocks are passed to it as addresses. */
function findCallback(address: number): Callback | undefined {
  const callback = valuesByAddress.get(address) as ((...values: number[]) => void) | undefined;
  const toNumber = (value: number | Uint8Array): number => {
    if (typeof value === 'number') return value;
    callbackBlock = value;
    return BLOCK_ADDRESS;
  };
  return callback && ((...values) => callback(...values.map(toNumber)));
}

export const extension = '.dll';
export const config = (): unknown => ({});
export const proto = (_convention: string, _result: string, types: string[]): unknown => ({ types });
export const pointer = (type: unknown): unknown => type;
export const register = (callback: (...values: number[]) => void): bigint => allocate(callback);
export const alloc = (): bigint => allocate('');
export const encode = (address: bigint, _type: string, text: string): void =>
  void valuesByAddress.set(Number(address), text);
export const decode = {
  string16: (address: bigint): string =>
    Buffer.from(callbackBlock.subarray(Number(address) - BLOCK_ADDRESS))
      .toString('utf16le')
      .split('\0')[0]!,
};

type Completion = (error: unknown, result?: number) => void;

let isFolderRegistered = false;

/** The program only uses this library to register the folder in which Windows finds the other ones. */
const kernel = {
  func: () => () => {
    isFolderRegistered = true;
    return 1;
  },
};

/** Loads a simulated library by its file name, in any folder. */
export function load(file: string): unknown {
  if (file === 'kernel32.dll') return kernel;
  const name = basename(file, extension);
  const createLibrary = systemLibraries[name] ?? (isFolderRegistered ? libraries[name] : undefined);
  if (!createLibrary)
    throw new Error('Failed to load shared library: The specified module could not be found.');
  const library = createLibrary(findCallback);
  return {
    func(_convention: string, functionName: string, _result: string, types: string[]) {
      checkTypes(functionName, library.typesOf(functionName), types);
      const callSync = (...values: Value[]): number => library.callSync!(functionName, values);
      return Object.assign(callSync, {
        async(...callArguments: [...values: Value[], done: Completion]): void {
          const done = callArguments.at(-1) as Completion;
          const values = callArguments.slice(0, -1) as Value[];
          library.call!(functionName, values).then((result) => done(null, result), done);
        },
      });
    },
  };
}
