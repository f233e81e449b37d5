import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { shippedLibraries, type LibraryTable } from '../../bench/libraries.ts';
import type { Library } from '../../bench/sdk/exported.ts';
import { allSystemLibraries } from '../../bench/windows/hid-library.ts';
import { runCommand } from '../programs/run.ts';
import { arch, compiler } from '../programs/wine.ts';
import { inProject } from '../project.ts';
import type { Part } from './freshness.ts';

/** What the functions of a real library have in common, and the simulated ones must imitate. */
interface FunctionTraits {
  /** The keyword of C that decides whether the caller or the function clears up after a call. */
  callingConvention: '__cdecl' | '__stdcall';
  /** How many bytes of its thread's stack each function uses. */
  stackUse: number;
}
/** The native libraries that come with the program use most of the stack. */
const traitsOfShipped: FunctionTraits = { callingConvention: '__cdecl', stackUse: 768 * 1024 };
const traitsOfSystem: FunctionTraits = { callingConvention: '__stdcall', stackUse: 4096 };

/**
 * Returns the C source of an exported function, which passes its arguments on to the bench. All arguments fit into a
 * DWORD, which has 32 bits: the functions get no larger numbers, and Wine keeps addresses below 4 GB.
 */
function exportedFunction(name: string, library: Library, { callingConvention }: FunctionTraits): string {
  const argumentCount = library.typesOf(name)!.length; // a letter for each argument
  const argumentNames = Array.from({ length: argumentCount }, (_, index) => `value${index}`);
  const parameters = argumentNames.map((argument) => `size_t ${argument}`).join(', ') || 'void';
  const values = argumentNames.join(', ') || '0'; // C has no empty arrays
  return `EXPORT size_t ${callingConvention} ${name}(${parameters}) {
  DWORD values[] = {${values}};
  return forward("${name}", values);
}`;
}

/** Puts 64-bit libraries below 4 GB, since the bench gets their addresses as numbers with 32 bits. */
const addressOptions = arch === 'x64' ? ['-Wl,--image-base=0x10000000'] : [];

async function compile(cSource: string, libraryFile: string): Promise<void> {
  const folder = mkdtempSync(join(tmpdir(), 'velkora-source-'));
  const sourceFile = join(folder, 'main.c');
  writeFileSync(sourceFile, cSource);
  mkdirSync(dirname(libraryFile), { recursive: true });
  // `--kill-at` keeps the names of functions as they are. Otherwise, some would get an ending such as "@8".
  const options = ['-O1', '-shared', '-Wl,--kill-at', ...addressOptions];
  const { code, output } = await runCommand(compiler, [...options, '-o', libraryFile, sourceFile]);
  rmSync(folder, { recursive: true });
  if (code !== 0) throw new Error(output);
}

/** Compiles a DLL with the functions of a simulated library. */
function compileLibrary(library: Library, libraryFile: string, traits: FunctionTraits): Promise<void> {
  const functions = library.names.map((name) => exportedFunction(name, library, traits));
  // Each function of the library calls `forward` in `forward.c`, which uses as much of the stack as a real function.
  const commonSource = `#include "${inProject('bench/windows/forward.c')}"`;
  const cSource = [`#define STACK ${traits.stackUse}`, commonSource, ...functions].join('\n');
  return compile(cSource, libraryFile);
}

/** Compiles the simulated libraries: those that a release brings along, and those of Windows. */
async function compileAll(): Promise<void> {
  const compileInto = (folder: string, table: LibraryTable, traits: FunctionTraits) =>
    Object.entries(table).map(([name, createLibrary]) => {
      // Only the names and types of the library's functions are read here, so it never calls back.
      const findCallback = (): undefined => undefined;
      return compileLibrary(createLibrary(findCallback), inProject(folder, `${name}.dll`), traits);
    });
  await Promise.all([
    ...compileInto('dist/bench/resources/dfu', shippedLibraries, traitsOfShipped),
    ...compileInto('dist/wine/system', allSystemLibraries(), traitsOfSystem),
  ]);
}

/** DLLs that replace the libraries of the controllers and of Windows, and pass each call on to the bench. */
export const windowsLibraries: Part = {
  output: 'wine/system',
  sources: ['bench', 'src/main/devices/catalogue'],
  build: compileAll,
};
