import { basename } from 'node:path';
import type { Value } from './exported.ts';
import { builds, SimulatedLibrary } from './library.ts';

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

/** Knows the libraries that are simulated, wherever they are looked for. */
export function load(file: string): unknown {
  const build = builds[basename(file, extension)];
  if (!build) throw new Error('Failed to load shared library: The specified module could not be found.');
  const library = new SimulatedLibrary(build, (address) => memory.get(address) as never);
  return {
    func(name: string, _result: string, types: string[]) {
      library.check(name, types);
      return {
        async(...given: [...values: Value[], done: Completion]): void {
          const done = given.at(-1) as Completion;
          library.call(name, given.slice(0, -1) as Value[]).then((result) => done(null, result), done);
        },
      };
    },
  };
}
