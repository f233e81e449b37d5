import { createRequire } from 'node:module';
import { fileURLToPath } from 'node:url';
import { libraries } from '../libraries.ts';
import type { Callback, Library, Value } from '../sdk/exported.ts';
import { allSystemLibraries, type OpenFile } from './hid-library.ts';

type Convention = '__cdecl' | '__stdcall';

const inOutput = (path: string): URL => new URL(path, import.meta.url);
/** Not the program's own, which takes no settings any more once it has loaded something. */
const koffi = (await import(inOutput('../wine/node_modules/koffi/index.js').href)) as typeof import('koffi');

const kernel = koffi.load('kernel32.dll');
const system = (name: string, ...types: string[]) => kernel.func('__stdcall', name, 'uint32', types);
const openFile = system('CreateFileW', 'str16', ...Array<string>(6).fill('uint32')) as unknown as OpenFile;
const setEvent = system('SetEvent', 'uint32');
const heapSize = system('HeapSize', 'uint32', 'uint32', 'uint32');
const heap = system('GetProcessHeap')() as number;
const protect = system('VirtualProtect', 'uint32', 'uint32', 'uint32', 'void *');
const mainThread = system('GetCurrentThreadId')() as number;

/** What `forward.c` asks with. */
const [NAME, VALUES, RESULT, ANSWERED, THREAD] = [0, 1, 2, 3, 4] as const;
const QUESTION = 5;
const LATER = 1;
const FAILED = -1;

const words = (address: number | bigint, count: number): Uint32Array =>
  new Uint32Array(koffi.view(BigInt(address), 4 * count));
const bytes = (address: number, length: number): Uint8Array =>
  new Uint8Array(koffi.view(BigInt(address), length));

/** A value as it was passed, by the letter of its type. */
const readers: Readonly<Record<string, (word: number, next: number) => Value>> = {
  b: (word) => word & 0xff,
  w: (word) => word & 0xffff,
  i: (word) => word | 0,
  u: (word) => word,
  h: (word) => word,
  s: (word) => (word ? koffi.decode.string(BigInt(word)) : null),
  t: (word) => koffi.decode.string16(BigInt(word)),
  // The heap knows how long a block is, to the byte.
  p: (word) => (word ? bytes(word, heapSize(heap, 0, word)) : null),
  n: (word) => bytes(word, 4),
  a: (word) => bytes(word, 12),
  g: (word) => bytes(word, 16),
  k: (word) => bytes(word, 20),
  c: (word) => bytes(word, 64),
  // The next value is its length, or says where that stands.
  z: (word, next) => bytes(word, next),
  m: (word, next) => (word ? bytes(word, words(next, 1)[0]!) : new Uint8Array()),
};

/** Functions of the program, called as a library does: from threads of its own, one after the other. */
function callbacks(convention: Convention): (address: number) => Callback | undefined {
  let last: Promise<unknown> = Promise.resolve();
  return (address) => {
    if (!address) return undefined;
    return (...values) => {
      const types = values.map((value) => (typeof value === 'number' ? 'int32' : 'void *'));
      const call = koffi.decode(BigInt(address), koffi.proto(convention, 'int32', types));
      last = last.then(() => new Promise((resolve) => call.async(...values, resolve)));
    };
  };
}

function answering(library: Library): (address: bigint) => number {
  const read = (name: string, values: number): Value[] => {
    const letters = [...library.typesOf(name)!];
    const passed = words(values, letters.length);
    return letters.map((letter, index) => readers[letter]!(passed[index]!, passed[index + 1]!));
  };
  return (address) => {
    const question = words(address, QUESTION);
    const name = koffi.decode.string(BigInt(question[NAME]!));
    try {
      const values = read(name, question[VALUES]!);
      if (question[THREAD] === mainThread) {
        question[RESULT] = library.callHere!(name, values);
        return 0;
      }
      void library.call!(name, values)
        .catch((error) => (console.error(name, error), FAILED))
        .then((result) => {
          question[RESULT] = result;
          setEvent(question[ANSWERED]!);
        });
      return LATER;
    } catch (error) {
      console.error(name, error);
      question[RESULT] = FAILED;
      return 0;
    }
  };
}

const asked = koffi.pointer(koffi.proto('int32', ['void *']));

/** What nobody holds is unloaded. */
const connected: unknown[] = [];

function connect(table: typeof libraries, folder: string, convention: Convention): void {
  for (const [name, create] of Object.entries(table)) {
    const library = koffi.load(fileURLToPath(inOutput(`${folder}/${name}.dll`)));
    const answer = answering(create(callbacks(convention)));
    library.func('connect_bench', 'void', ['void *'])(koffi.register(answer, asked));
    connected.push(library);
  }
}

const inPackages = (path: string): string => fileURLToPath(inOutput(`../windows/node_modules/${path}`));

/** Where a program for Windows has the addresses of all that it takes from others. */
const HEADER_AT = 0x3c;
const ADDRESSES_AT = process.arch === 'ia32' ? 0xd8 : 0xe8;
const WRITABLE = 4;

/** Has the package for HID devices open them here. */
function openDevicesHere(): void {
  const file = `node-hid/prebuilds/HID-win32-${process.arch}/node-napi-v4.node`;
  createRequire(import.meta.url)(inPackages(file));
  const start = system('GetModuleHandleW', 'str16')(inPackages(file)) as number;
  const [at, length] = words(
    start + words(start + HEADER_AT, 1)[0]! + ADDRESSES_AT,
    2,
  ) as unknown as number[];
  const addresses = words(start + at!, length! / 4);
  const place = addresses.indexOf(Number(kernel.symbol('CreateFileW')));
  protect(start + at!, length!, WRITABLE, new Uint8Array(4));
  addresses[place] = Number(koffi.load('hid.dll').symbol('OpenDevice'));
}

const THIS_PROCESS = -1;

/** The end of a process waits for threads, and those that wait for an answer from here would get none any more. */
function endWithoutAnswers(): void {
  const end = system('TerminateProcess', 'intptr_t', 'uint32');
  Object.assign(process, { reallyExit: (code = 0) => end(THIS_PROCESS, code) });
}

/** Puts the simulated libraries behind the files that the program loads. */
export function connectLibraries(): void {
  endWithoutAnswers();
  connect(libraries, 'resources/dfu', '__cdecl');
  connect(allSystemLibraries(openFile), '../wine/system', '__stdcall');
  openDevicesHere();
}
