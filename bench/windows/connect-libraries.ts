import { fileURLToPath } from 'node:url';
import { libraries, systemLibraries } from '../libraries.ts';
import type { Callback, Library, Value } from '../sdk/exported.ts';

type Convention = '__cdecl' | '__stdcall';

const inOutput = (path: string): URL => new URL(path, import.meta.url);
/** Not the program's own, which takes no settings any more once it has loaded something. */
const koffi = (await import(inOutput('../wine/node_modules/koffi/index.js').href)) as typeof import('koffi');

const kernel = koffi.load('kernel32.dll');
const system = (name: string, ...types: string[]) => kernel.func('__stdcall', name, 'uint32', types);
const setEvent = system('SetEvent', 'uint32');
const heapSize = system('HeapSize', 'uint32', 'uint32', 'uint32');
const heap = system('GetProcessHeap')() as number;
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
const readers: Readonly<Record<string, (word: number) => Value>> = {
  b: (word) => word & 0xff,
  w: (word) => word & 0xffff,
  i: (word) => word | 0,
  u: (word) => word,
  h: (word) => word,
  s: (word) => word && koffi.decode.string(BigInt(word)),
  // The heap knows how long a block is, to the byte.
  p: (word) => (word ? bytes(word, heapSize(heap, 0, word)) : null),
  n: (word) => bytes(word, 4),
  g: (word) => bytes(word, 16),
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
    return letters.map((letter, index) => readers[letter]!(passed[index]!));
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

function connect(table: typeof libraries, folder: string, convention: Convention): void {
  for (const [name, create] of Object.entries(table)) {
    const library = koffi.load(fileURLToPath(inOutput(`${folder}/${name}.dll`)));
    const answer = answering(create(callbacks(convention)));
    library.func('connect_bench', 'void', ['void *'])(koffi.register(answer, asked));
  }
}

/** Puts the simulated libraries behind the files that the program loads. */
export function connectLibraries(): void {
  connect(libraries, 'resources/dfu', '__cdecl');
  connect(systemLibraries, '../wine/system', '__stdcall');
}
