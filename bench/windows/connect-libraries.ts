import { createRequire } from 'node:module';
import { fileURLToPath } from 'node:url';
import { shippedLibraries, type LibraryTable } from '../libraries.ts';
import type { Callback, Library, Value } from '../sdk/exported.ts';
import { allSystemLibraries, type OpenFile } from './hid-library.ts';

/** The two ways to call C functions in 32-bit programs. */
type Convention = '__cdecl' | '__stdcall';

/** Returns the address of a file of the bench. `path` is relative to the built bench. */
const benchUrl = (path: string): URL => new URL(path, import.meta.url);
/** The bench's own copy of koffi. The program changes koffi's settings, which only works before a library is loaded. */
const koffi = (await import(benchUrl('../wine/node_modules/koffi/index.js').href)) as typeof import('koffi');

const kernel = koffi.load('kernel32.dll');
/** Finds a function of Windows. `types` are those of its arguments. */
const systemFunction = (name: string, ...types: string[]) => kernel.func('__stdcall', name, 'uint32', types);
/**
 * The types of the arguments of CreateFileW: the path, the access, the sharing, the security, whether to create the
 * file, its flags, and a template.
 */
const openFileTypes = ['str16', 'uint32', 'uint32', 'uint32', 'uint32', 'uint32', 'uint32'];
const openFile = systemFunction('CreateFileW', ...openFileTypes) as unknown as OpenFile;
const setEvent = systemFunction('SetEvent', 'uint32');
const heapSize = systemFunction('HeapSize', 'uint32', 'uint32', 'uint32');
const processHeap = systemFunction('GetProcessHeap')() as number;
const setProtection = systemFunction('VirtualProtect', 'uint32', 'uint32', 'uint32', 'void *');
const mainThreadId = systemFunction('GetCurrentThreadId')() as number;

/** The fields of `Call` in `forward.c`, as indexes of 32-bit words. */
const [NAME, ARGUMENTS, RESULT, DONE_EVENT, THREAD_ID] = [0, 1, 2, 3, 4] as const;
const CALL_LENGTH = 5;
/** The result of a call is already there, or it comes later. */
const [DONE, PENDING] = [0, 1];
const FAILED = -1;

/** Returns views of the memory at an address: writing to them changes the memory. */
const viewWords = (address: number | bigint, count: number): Uint32Array =>
  new Uint32Array(koffi.view(BigInt(address), 4 * count));
const viewBytes = (address: number, length: number): Uint8Array =>
  new Uint8Array(koffi.view(BigInt(address), length));

/**
 * The functions that convert arguments, by the letters of the types. Each argument arrives as a 32-bit number: its
 * value, or an address. `cTypes` in `../sdk/exported.ts` lacks some letters, which only functions of Windows need.
 */
const argumentReaders: Readonly<Record<string, (word: number, nextWord: number) => Value>> = {
  b: (value) => value & 0xff,
  w: (value) => value & 0xffff,
  i: (value) => value | 0,
  u: (value) => value,
  h: (value) => value,
  // A text in UTF-8.
  s: (address) => (address ? koffi.decode.string(BigInt(address)) : null),
  // A text in UTF-16.
  t: (address) => koffi.decode.string16(BigInt(address)),
  // Bytes that the program has allocated on the heap, which knows their exact length.
  p: (address) => (address ? viewBytes(address, heapSize(processHeap, 0, address)) : null),
  // A 32-bit number.
  n: (address) => viewBytes(address, 4),
  // The attributes of a HID device.
  a: (address) => viewBytes(address, 12),
  // A GUID.
  g: (address) => viewBytes(address, 16),
  // The key of a property: a GUID and a number.
  k: (address) => viewBytes(address, 20),
  // The capabilities of a HID device.
  c: (address) => viewBytes(address, 64),
  // Bytes whose length is the next argument.
  z: (address, length) => viewBytes(address, length),
  // Bytes whose length is stored at the address in the next argument.
  m: (address, lengthAddress) =>
    address ? viewBytes(address, viewWords(lengthAddress, 1)[0]!) : new Uint8Array(),
};

/**
 * Returns a function that finds a callback of the program by its address. Like the real libraries, it calls the callback
 * later: on another thread, and after all earlier calls.
 */
function callbackFinder(convention: Convention): (address: number) => Callback | undefined {
  let lastCall: Promise<unknown> = Promise.resolve();
  return (address) => {
    if (!address) return undefined;
    return (...values) => {
      // Callbacks only take numbers and pointers, so the values tell the types.
      const types = values.map((value) => (typeof value === 'number' ? 'int32' : 'void *'));
      const callback = koffi.decode(BigInt(address), koffi.proto(convention, 'int32', types));
      const callOnOtherThread = (): Promise<unknown> =>
        new Promise((resolve) => callback.async(...values, resolve));
      lastCall = lastCall.then(callOnOtherThread);
    };
  };
}

/** Reads the arguments of a call, by the types that the library has for them. */
function readArguments(library: Library, name: string, address: number): Value[] {
  const typeLetters = [...library.typesOf(name)!];
  const words = viewWords(address, typeLetters.length);
  return typeLetters.map((letter, index) => argumentReaders[letter]!(words[index]!, words[index + 1]!));
}

/**
 * Creates the function that `forward.c` calls with the address of each `Call`. For calls on other threads, it returns
 * PENDING: they wait for an event until the result is there. The main thread can't wait, as it runs this code.
 */
function callHandler(library: Library): (address: bigint) => number {
  return (address) => {
    // Writing to this view changes the `Call` itself.
    const call = viewWords(address, CALL_LENGTH);
    const name = koffi.decode.string(BigInt(call[NAME]!));
    const resultOfError = (error: unknown): number => {
      console.error(name, error);
      return FAILED;
    };
    const endWaiting = (result: number): void => {
      call[RESULT] = result;
      setEvent(call[DONE_EVENT]!);
    };
    try {
      const values = readArguments(library, name, call[ARGUMENTS]!);
      if (call[THREAD_ID] !== mainThreadId) {
        void library.call(name, values).catch(resultOfError).then(endWaiting);
        return PENDING;
      }
      call[RESULT] = library.callSync(name, values);
    } catch (error) {
      call[RESULT] = resultOfError(error);
    }
    return DONE;
  };
}

const handlerType = koffi.pointer(koffi.proto('int32', ['void *']));

const connectedDlls: unknown[] = [];

/** Makes each DLL in a folder pass its calls on to the simulated library of the same name. */
function connectAll(simulatedLibraries: LibraryTable, folder: string, convention: Convention): void {
  for (const [name, createLibrary] of Object.entries(simulatedLibraries)) {
    const library = createLibrary(callbackFinder(convention));
    const handlerAddress = koffi.register(callHandler(library), handlerType);
    const dll = koffi.load(fileURLToPath(benchUrl(`${folder}/${name}.dll`)));
    const connectBench = dll.func('connect_bench', 'void', ['void *']);
    connectBench(handlerAddress);
    // Otherwise, koffi would unload the DLL.
    connectedDlls.push(dll);
  }
}

/** Returns the path of a file in the packages that are installed for the program on Windows. */
const packagePath = (path: string): string => fileURLToPath(benchUrl(`../windows/node_modules/${path}`));

/** Where a loaded module of Windows has the position of its header. */
const HEADER_POSITION_AT = 0x3c;
/** Where the header has the position and the length of the table with the addresses of all imported functions. */
const IMPORT_TABLE_AT = process.arch === 'ia32' ? 0xd8 : 0xe8;
const READ_WRITE = 4;

/** Lets this process write to a part of its memory that is read-only. */
function makeWritable(address: number, length: number): void {
  // Windows insists on a buffer for the previous protection.
  const previousProtection = new Uint8Array(4);
  setProtection(address, length, READ_WRITE, previousProtection);
}

/**
 * Returns the addresses of the functions that a loaded module imports. Writing to this view replaces the functions. All
 * addresses must be below 4 GB. In a 64-bit process, the upper half of each follows as a separate 0.
 */
function viewImportTable(moduleFile: string): Uint32Array {
  const moduleAddress = systemFunction('GetModuleHandleW', 'str16')(moduleFile) as number;
  // Both positions count from the module's address.
  const [headerPosition = 0] = viewWords(moduleAddress + HEADER_POSITION_AT, 1);
  const [tablePosition = 0, tableLength = 0] = viewWords(moduleAddress + headerPosition + IMPORT_TABLE_AT, 2);
  const tableAddress = moduleAddress + tablePosition;
  makeWritable(tableAddress, tableLength);
  return viewWords(tableAddress, tableLength / 4);
}

/**
 * Makes `node-hid` open the simulated controllers: instead of `CreateFileW` of Windows, it calls `OpenDevice` of the
 * bench's own `hid.dll`.
 */
function redirectDeviceOpening(): void {
  const moduleFile = packagePath(`node-hid/prebuilds/HID-win32-${process.arch}/node-napi-v4.node`);
  const loadModule = createRequire(import.meta.url);
  loadModule(moduleFile);
  // Writing to this view changes the loaded module itself.
  const importedAddresses = viewImportTable(moduleFile);
  const createFileIndex = importedAddresses.indexOf(Number(kernel.symbol('CreateFileW')));
  if (createFileIndex === -1) throw new Error('node-hid does not import CreateFileW');
  // `connectAll` has already loaded the bench's DLL, so Windows doesn't look for its own.
  const benchLibrary = koffi.load('hid.dll');
  importedAddresses[createFileIndex] = Number(benchLibrary.symbol('OpenDevice'));
}

const THIS_PROCESS = -1;

/** Ends the process without waiting for threads, as some may wait for the bench forever. */
function skipThreadsOnExit(): void {
  const terminate = systemFunction('TerminateProcess', 'intptr_t', 'uint32');
  Object.assign(process, { reallyExit: (code = 0) => terminate(THIS_PROCESS, code) });
}

/** Connects the simulated libraries with the files that the program and its packages load. */
export function connectLibraries(): void {
  skipThreadsOnExit();
  connectAll(shippedLibraries, 'resources/dfu', '__cdecl');
  connectAll(allSystemLibraries(openFile), '../wine/system', '__stdcall');
  redirectDeviceOpening();
}
