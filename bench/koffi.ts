import { basename } from 'node:path';
import { driveLibrary } from './firmware/drive-library.ts';
import type { Value } from './sdk/exported.ts';
import { builds, SimulatedLibrary } from './sdk/library.ts';
import { xinputLibrary } from './sdk/xinput-library.ts';

/** What the program has put somewhere for a library to find. */
const memory = new Map<number, unknown>();
let lastAddress = 0x1000;

function keep(value: unknown): bigint {
  memory.set((lastAddress += 16), value);
  return BigInt(lastAddress);
}

export const extension = '.dll';
export const proto = (_result: string, types: string[]): unknown => ({ types });
export const pointer = (type: unknown): unknown => type;
export const register = (callback: (...values: number[]) => void): bigint => keep(callback);
export const alloc = (): bigint => keep('');
export const encode = (address: bigint, _type: string, text: string): void =>
  void memory.set(Number(address), text);

type Completion = (error: unknown, result?: number) => void;

type Library = Pick<SimulatedLibrary, 'check' | 'call'> & Partial<Pick<SimulatedLibrary, 'callHere'>>;

let searchesFolder = false;

/** Of the system's own libraries, the program only asks for the one that finds the others. */
const kernel = {
  func: () => () => {
    searchesFolder = true;
    return 1;
  },
};

function find(name: string): Library | undefined {
  if (name === 'jl_firmware_upgrade_x86') return driveLibrary;
  if (name === 'XInputUtil_x86') return xinputLibrary;
  const build = builds[name];
  return build && new SimulatedLibrary(build, (address) => memory.get(address) as never);
}

/** Knows the libraries that are simulated, wherever they are looked for. */
export function load(file: string): unknown {
  if (file === 'kernel32.dll') return kernel;
  const library = searchesFolder && find(basename(file, extension));
  if (!library) throw new Error('Failed to load shared library: The specified module could not be found.');
  return {
    func(name: string, _result: string, types: string[]) {
      library.check(name, types);
      const callHere = (...values: Value[]): number => library.callHere!(name, values);
      return Object.assign(callHere, {
        async(...given: [...values: Value[], done: Completion]): void {
          const done = given.at(-1) as Completion;
          library.call(name, given.slice(0, -1) as Value[]).then((result) => done(null, result), done);
        },
      });
    },
  };
}
