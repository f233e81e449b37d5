import { copyFileSync, mkdirSync, rmSync } from 'node:fs';
import { cp } from 'node:fs/promises';
import { capture } from '../programs/run.ts';
import { inProject } from '../project.ts';
import { buildIfStale, type Part } from './freshness.ts';

/** Installs all `dependencies` for 32-bit Windows into a folder of their own. */
async function installForWindows(): Promise<void> {
  const folder = inProject('dist/windows');
  mkdirSync(folder, { recursive: true });
  for (const file of ['package.json', 'package-lock.json'])
    copyFileSync(inProject(file), `${folder}/${file}`);
  const command = 'npm ci --omit=dev --os=win32 --cpu=ia32 --ignore-scripts --prefer-offline';
  const { code, output } = await capture(command, [], { cwd: folder, shell: true });
  if (code !== 0) throw new Error(`The packages for Windows could not be installed.\n${output}`);
}

/**
 * The native packages for 32-bit Windows. They need an install of their own, as npm otherwise installs only the
 * binaries for this machine's platform.
 */
export const windowsPackages: Part = {
  output: 'windows/node_modules',
  sources: [],
  build: installForWindows,
};

/** The same folders as in a release: the program uses the first, the worker scripts that flash firmware the second. */
const targetFolders = ['dist/app/node_modules', 'dist/app.asar.unpacked/node_modules'];

/** Copies the packages for 32-bit Windows to where the built program looks for them. */
async function copyToProgram(): Promise<void> {
  await buildIfStale(windowsPackages);
  for (const targetFolder of targetFolders) {
    rmSync(inProject(targetFolder), { recursive: true, force: true });
    await cp(inProject('dist/windows/node_modules'), inProject(targetFolder), { recursive: true });
  }
}

/**
 * The native packages for `npm start` on Windows. Electron is a 32-bit program there, while the packages in the
 * project's `node_modules` are for the 64-bit Node.
 */
export const packagesForStart: Part = {
  output: 'app.asar.unpacked/node_modules',
  sources: [],
  build: copyToProgram,
};
