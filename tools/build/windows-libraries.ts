import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { libraries } from '../../bench/libraries.ts';
import type { Library } from '../../bench/sdk/exported.ts';
import { allSystemLibraries } from '../../bench/windows/hid-library.ts';
import { capture } from '../programs/run.ts';
import { arch, compiler } from '../programs/wine.ts';
import { inProject } from '../project.ts';
import type { Part } from './freshness.ts';

/** What a function takes of its thread's stack: the controllers' much, the system's little. */
const MUCH = 768 * 1024;
const LITTLE = 4096;

/** With as many values as the function has in the tables, each as long as an address. */
function exported(name: string, library: Library, convention: string): string {
  const values = [...library.typesOf(name)!].map((_, index) => `value${index}`);
  const taken = values.map((value) => `size_t ${value}`).join(', ') || 'void';
  return `EXPORT size_t ${convention} ${name}(${taken}) {
  DWORD values[] = {${values.join(', ') || 0}};
  return forward("${name}", values);
}`;
}

/** Where 32-bit programs are anyway. */
const below4GB = arch === 'x64' ? ['-Wl,--image-base=0x10000000'] : [];

async function compile(file: string, source: string, ...options: string[]): Promise<void> {
  const folder = mkdtempSync(join(tmpdir(), 'velkora-source-'));
  writeFileSync(join(folder, 'main.c'), source);
  mkdirSync(dirname(file), { recursive: true });
  const { code, output } = await capture(compiler, ['-O1', ...options, '-o', file, join(folder, 'main.c')]);
  rmSync(folder, { recursive: true });
  if (code !== 0) throw new Error(output);
}

function compileLibrary(file: string, library: Library, convention: string, stack: number): Promise<void> {
  const functions = library.names.map((name) => exported(name, library, convention));
  const forward = `#include "${inProject('bench/windows/forward.c')}"`;
  const source = [`#define STACK ${stack}`, forward, ...functions].join('\n');
  return compile(file, source, '-shared', '-Wl,--kill-at', ...below4GB);
}

async function compileAll(): Promise<void> {
  const make = (table: typeof libraries, folder: string, convention: string, stack: number) =>
    Object.entries(table).map(([name, create]) =>
      compileLibrary(
        inProject(folder, `${name}.dll`),
        create(() => undefined),
        convention,
        stack,
      ),
    );
  await Promise.all([
    ...make(libraries, 'dist/bench/resources/dfu', '__cdecl', MUCH),
    ...make(allSystemLibraries(), 'dist/wine/system', '__stdcall', LITTLE),
  ]);
}

/** Files for the libraries that the bench simulates, which a Windows process can load. */
export const windowsLibraries: Part = {
  output: 'wine/system',
  sources: ['bench', 'src/main/devices/catalogue'],
  build: compileAll,
};
