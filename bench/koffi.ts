import { basename } from 'node:path';
import { shippedLibraries, systemLibraries } from './libraries.ts';
import { checkTypes, type Callback, type Library, type Value } from './sdk/exported.ts';

// Replaces the package `koffi`, with which the program calls native libraries.

type ProgramCallback = (...values: number[]) => void;

/** The program's callbacks, by the made-up addresses at which the libraries find them. */
const callbacks = new Map<number, ProgramCallback>();
let lastAddress = 0x1000;

/** Makes up an address for something that the program passes to the libraries. */
function newAddress(): number {
  lastAddress += 16;
  return lastAddress;
}

/** The bytes that a library has passed to the latest callback. The program reads them while the callback runs. */
let callbackBytes: Uint8Array = new Uint8Array();
/** The made-up address at which the program finds `callbackBytes`. */
const CALLBACK_BYTES_ADDRESS = 0x10000000;

/** Converts an argument for a native callback, which only takes numbers. In place of bytes, it gets their address. */
function toNumber(value: number | Uint8Array): number {
  if (typeof value === 'number') return value;
  callbackBytes = value;
  return CALLBACK_BYTES_ADDRESS;
}

/** Finds the callback that the program has registered at an address. */
function findCallback(address: number): Callback | undefined {
  const callback = callbacks.get(address);
  return callback && ((...values) => callback(...values.map(toNumber)));
}

export const extension = '.dll';

/** Changes the package's settings. The bench has none. */
export const config = (): unknown => ({});

// `proto` and `pointer` describe the type of a callback. The bench doesn't need it, as it calls JavaScript functions.
export const proto = (): unknown => ({});
export const pointer = (): unknown => ({});

/** Stores a callback for the libraries, and returns its address. */
export function register(callback: ProgramCallback): bigint {
  const address = newAddress();
  callbacks.set(address, callback);
  return BigInt(address);
}

// With `alloc` and `encode`, the program stores a text for the libraries. The simulated libraries never read it.
export const alloc = (): bigint => BigInt(newAddress());
export const encode = (): void => undefined;

export const decode = {
  /** Reads a text in UTF-16 at an address. The program only does that for texts in `callbackBytes`. */
  string16(address: bigint): string {
    const offset = Number(address) - CALLBACK_BYTES_ADDRESS;
    // A zero character ends the text.
    const [text = ''] = Buffer.from(callbackBytes.subarray(offset)).toString('utf16le').split('\0');
    return text;
  },
};

let hasProgramSetLibraryFolder = false;

/** `kernel32.dll`. The program only calls its function `SetDllDirectoryW`. */
const kernelLibrary = {
  func: () => () => {
    hasProgramSetLibraryFolder = true;
    return 1;
  },
};

/** Loads a library, whose functions `func` then returns. Throws if Windows wouldn't find the file. */
export function load(file: string): unknown {
  if (file === 'kernel32.dll') return kernelLibrary;
  // Windows only finds the program's own libraries after the program has told it their folder.
  const findableLibraries = hasProgramSetLibraryFolder
    ? { ...shippedLibraries, ...systemLibraries }
    : systemLibraries;
  const createLibrary = findableLibraries[basename(file, '.dll')];
  if (!createLibrary)
    throw new Error('Failed to load shared library: The specified module could not be found.');
  // The library calls the program back through `findCallback`.
  const library = createLibrary(findCallback);
  return {
    func: (_convention: string, functionName: string, _result: string, types: string[]) =>
      declareFunction(library, functionName, types),
  };
}

/** The program's function that gets the result of a call on another thread. */
type Completion = (error: unknown, result?: number) => void;

/**
 * Returns a function that calls the library, and waits for the result. Its member `async` doesn't wait: it passes the
 * result, or an error, to the function that is its last argument.
 */
function declareFunction(library: Library, name: string, types: string[]): unknown {
  checkTypes(name, library.typesOf(name), types);
  const callSync = (...values: Value[]): number => library.callSync(name, values);
  const callAsync = (...args: [...values: Value[], complete: Completion]): void => {
    const values = args.slice(0, -1) as Value[];
    const complete = args.at(-1) as Completion;
    library.call(name, values).then((result) => complete(null, result), complete);
  };
  return Object.assign(callSync, { async: callAsync });
}
