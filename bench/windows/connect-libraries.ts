import { createRequire } from 'node:module';
import { fileURLToPath } from 'node:url';
import { libraries } from '../libraries.ts';
import type { Callback, Library, Value } from '../sdk/exported.ts';
import { allSystemLibraries, type OpenFile } from './hid-library.ts';

type Convention = '__cdecl' | '__stdcall';

const outputUrl = (path: string): URL => new URL(path, import.meta.url);
/** The bench's own copy of koffi. The program's copy can't be configured any more once it has loaded a library. */
const koffi = (await import(outputUrl('../wine/node_modules/koffi/index.js').href)) as typeof import('koffi');

const kernel = koffi.load('kernel32.dll');
const systemFunction = (name: string, ...types: string[]) => kernel.func('__stdcall', name, 'uint32', types);
const openFile = systemFunction(
  'CreateFileW',
  'str16',
  ...Array<string>(6).fill('uint32'),
) as unknown as OpenFile;
const setEvent = systemFunction('SetEvent', 'uint32');
const heapSize = systemFunction('HeapSize', 'uint32', 'uint32', 'uint32');
const processHeap = systemFunction('GetProcessHeap')() as number;
const setProtection = systemFunction('VirtualProtect', 'uint32', 'uint32', 'uint32', 'void *');
const mainThreadId = systemFunction('GetCurrentThreadId')() as number;

/** The fields of `Call` in `forward.c`, as indexes of 32-bit words. */
const [NAME, ARGUMENTS, RESULT, DONE_EVENT, THREAD_ID] = [0, 1, 2, 3, 4] as const;
const CALL_LENGTH = 5;
const PENDING = 1;
const FAILED = -1;

const wordsAt = (address: number | bigint, count: number): Uint32Array =>
  new Uint32Array(koffi.view(BigInt(address), 4 * count));
const bytesAt = (address: number, length: number): Uint8Array =>
  new Uint8Array(koffi.view(BigInt(address), length));

/** Converts an argument from the 32-bit word that was passed, by the letter of its type. */
const readers: Readonly<Record<string, (word: number, next: number) => Value>> = {
  b: (word) => word & 0xff,
  w: (word) => word & 0xffff,
  i: (word) => word | 0,
  u: (word) => word,
  h: (word) => word,
  s: (word) => (word ? koffi.decode.string(BigInt(word)) : null),
  t: (word) => koffi.decode.string16(BigInt(word)),
  // The program allocates these blocks on the heap, which knows their exact length.
  p: (word) => (word ? bytesAt(word, heapSize(processHeap, 0, word)) : null),
  n: (word) => bytesAt(word, 4),
  a: (word) => bytesAt(word, 12),
  g: (word) => bytesAt(word, 16),
  k: (word) => bytesAt(word, 20),
  c: (word) => bytesAt(word, 64),
  // The length of the block is the next argument (z), or is stored at the address in the next argument (m).
  z: (word, next) => bytesAt(word, next),
  m: (word, next) => (word ? bytesAt(word, wordsAt(next, 1)[0]!) : new Uint8Array()),
};

/**
 * Creates the function that finds the program's callbacks by their addresses. Like a real library, the bench calls them
 * from other threads, one after the other.
 */
function callbackFinder(convention: Convention): (address: number) => Callback | undefined {
  let lastCall: Promise<unknown> = Promise.resolve();
  return (address) => {
    if (!address) return undefined;
    return (...values) => {
      const types = values.map((value) => (typeof value === 'number' ? 'int32' : 'void *'));
      const callback = koffi.decode(BigInt(address), koffi.proto(convention, 'int32', types));
      lastCall = lastCall.then(() => new Promise((resolve) => callback.async(...values, resolve)));
    };
  };
}

/**
 * Creates the function that handles the calls of a library. Calls on the program's main thread are carried out at once.
 * For those on other threads, it returns `PENDING`, and sets the event when the result is there.
 */
function callHandler(library: Library): (address: bigint) => number {
  const readArguments = (name: string, address: number): Value[] => {
    const types = [...library.typesOf(name)!];
    const rawValues = wordsAt(address, types.length);
    return types.map((type, index) => readers[type]!(rawValues[index]!, rawValues[index + 1]!));
  };
  return (address) => {
    const call = wordsAt(address, CALL_LENGTH);
    const name = koffi.decode.string(BigInt(call[NAME]!));
    try {
      const values = readArguments(name, call[ARGUMENTS]!);
      if (call[THREAD_ID] === mainThreadId) {
        call[RESULT] = library.callSync!(name, values);
        return 0;
      }
      void library.call!(name, values)
        .catch((error) => (console.error(name, error), FAILED))
        .then((result) => {
          call[RESULT] = result;
          setEvent(call[DONE_EVENT]!);
        });
      return PENDING;
    } catch (error) {
      console.error(name, error);
      call[RESULT] = FAILED;
      return 0;
    }
  };
}

const handlerType = koffi.pointer(koffi.proto('int32', ['void *']));

/** Keeps the libraries referenced. Otherwise koffi would unload them. */
const connectedLibraries: unknown[] = [];

function connectAll(librariesByName: typeof libraries, folder: string, convention: Convention): void {
  for (const [name, create] of Object.entries(librariesByName)) {
    const library = koffi.load(fileURLToPath(outputUrl(`${folder}/${name}.dll`)));
    const handleCall = callHandler(create(callbackFinder(convention)));
    library.func('connect_bench', 'void', ['void *'])(koffi.register(handleCall, handlerType));
    connectedLibraries.push(library);
  }
}

const packagePath = (path: string): string => fileURLToPath(outputUrl(`../windows/node_modules/${path}`));

/**
 * Where a loaded Windows module has the offset of its PE header, and where that header has the offset and the length of
 * the import address table.
 */
const HEADER_OFFSET_AT = 0x3c;
const IMPORT_TABLE_AT = process.arch === 'ia32' ? 0xd8 : 0xe8;
const READ_WRITE = 4;

/**
 * Makes `node-hid` open devices on the bench: replaces the address of `CreateFileW` in its import address table by that
 * of `OpenDevice`.
 */
function redirectDeviceOpening(): void {
  const file = `node-hid/prebuilds/HID-win32-${process.arch}/node-napi-v4.node`;
  createRequire(import.meta.url)(packagePath(file));
  const moduleAddress = systemFunction('GetModuleHandleW', 'str16')(packagePath(file)) as number;
  const [headerOffset = 0] = wordsAt(moduleAddress + HEADER_OFFSET_AT, 1);
  const [tableOffset = 0, tableLength = 0] = wordsAt(moduleAddress + headerOffset + IMPORT_TABLE_AT, 2);
  const importedAddresses = wordsAt(moduleAddress + tableOffset, tableLength / 4);
  const index = importedAddresses.indexOf(Number(kernel.symbol('CreateFileW')));
  setProtection(moduleAddress + tableOffset, tableLength, READ_WRITE, new Uint8Array(4));
  importedAddresses[index] = Number(koffi.load('hid.dll').symbol('OpenDevice'));
}

const THIS_PROCESS = -1;

/**
 * Makes the process end without waiting for its threads. Some may wait for a result from the bench, which they would never
 * get any more.
 */
function skipThreadsOnExit(): void {
  const terminate = systemFunction('TerminateProcess', 'intptr_t', 'uint32');
  Object.assign(process, { reallyExit: (code = 0) => terminate(THIS_PROCESS, code) });
}

/** Connects the library files that the program loads with the simulated libraries. */
export function connectLibraries(): void {
  skipThreadsOnExit();
  connectAll(libraries, 'resources/dfu', '__cdecl');
  connectAll(allSystemLibraries(openFile), '../wine/system', '__stdcall');
  redirectDeviceOpening();
}
