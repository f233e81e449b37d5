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

/** How much of its thread's stack each function uses, in bytes. The controllers' real libraries use most of it. */
const CONTROLLER_STACK = 768 * 1024;
const SYSTEM_STACK = 4096;

/**
 * The C source of an exported function, which forwards its arguments to the bench. The bench's tables say how many
 * arguments it has. Each is as long as an address.
 */
function exportedFunction(name: string, library: Library, convention: string): string {
  const values = [...library.typesOf(name)!].map((_, index) => `value${index}`);
  const parameters = values.map((value) => `size_t ${value}`).join(', ') || 'void';
  return `EXPORT size_t ${convention} ${name}(${parameters}) {
  DWORD values[] = {${values.join(', ') || 0}};
  return forward("${name}", values);
}`;
}

/** Puts 64-bit libraries below 4 GB, so that their addresses fit into 32 bits. */
const below4GB = arch === 'x64' ? ['-Wl,--image-base=0x10000000'] : [];

/** Compiles C source code for Windows. */
async function compile(file: string, source: string, ...options: string[]): Promise<void> {
  const folder = mkdtempSync(join(tmpdir(), 'velkora-source-'));
  writeFileSync(join(folder, 'main.c'), source);
  mkdirSync(dirname(file), { recursive: true });
  const { code, output } = await capture(compiler, ['-O1', ...options, '-o', file, join(folder, 'main.c')]);
  rmSync(folder, { recursive: true });
  if (code !== 0) throw new Error(output);
}

/** Compiles a DLL with all functions of a simulated library. */
function compileLibrary(file: string, library: Library, convention: string, stack: number): Promise<void> {
  const functions = library.names.map((name) => exportedFunction(name, library, convention));
  const forward = `#include "${inProject('bench/windows/forward.c')}"`;
  const source = [`#define STACK ${stack}`, forward, ...functions].join('\n');
  return compile(file, source, '-shared', '-Wl,--kill-at', ...below4GB);
}

/** Compiles the controllers' libraries, and those of the system that the program uses. */
async function compileAll(): Promise<void> {
  const compileTable = (table: typeof libraries, folder: string, convention: string, stack: number) =>
    Object.entries(table).map(([name, create]) =>
      compileLibrary(
        inProject(folder, `${name}.dll`),
        create(() => undefined),
        convention,
        stack,
      ),
    );
  await Promise.all([
    ...compileTable(libraries, 'dist/bench/resources/dfu', '__cdecl', CONTROLLER_STACK),
    ...compileTable(allSystemLibraries(), 'dist/wine/system', '__stdcall', SYSTEM_STACK),
  ]);
}

/**
 * DLLs that a Windows process loads in place of the controllers' and the system's. They hand each call to the bench.
 */
export const windowsLibraries: Part = {
  output: 'wine/system',
  sources: ['bench', 'src/main/devices/catalogue'],
  build: compileAll,
};
