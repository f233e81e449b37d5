import { copyFileSync, mkdirSync, rmSync } from 'node:fs';
import { cp } from 'node:fs/promises';
import { runCommand } from '../programs/run.ts';
import { inProject } from '../project.ts';
import { buildIfStale, type Part } from './freshness.ts';

async function installForWindows(): Promise<void> {
  const folder = inProject('dist/windows');
  mkdirSync(folder, { recursive: true });
  for (const file of ['package.json', 'package-lock.json'])
    copyFileSync(inProject(file), `${folder}/${file}`);
  const command = 'npm ci --omit=dev --os=win32 --cpu=ia32 --ignore-scripts --prefer-offline';
  // On Windows, npm is a script, which only a shell can start.
  const { code, output } = await runCommand(command, [], { cwd: folder, shell: true });
  if (code !== 0) throw new Error(`The packages for Windows could not be installed.\n${output}`);
}

/** The native packages for 32-bit Windows. The project's `node_modules` only has the binaries for this machine. */
export const windowsPackages: Part = {
  output: 'windows/node_modules',
  sources: [], // The lock file already is a source of all parts.
  build: installForWindows,
};

/**
 * The program finds its packages in the first folder. The worker scripts that flash firmware find theirs in the second.
 */
const targetFolders = ['dist/app/node_modules', 'dist/app.asar.unpacked/node_modules'];

async function copyToProgram(): Promise<void> {
  await buildIfStale(windowsPackages);
  for (const targetFolder of targetFolders) {
    rmSync(inProject(targetFolder), { recursive: true, force: true });
    await cp(inProject('dist/windows/node_modules'), inProject(targetFolder), { recursive: true });
  }
}

/** The native packages for `npm start` on Windows, where Electron has 32 bits, but Node has 64. */
export const packagesForStart: Part = {
  output: 'app.asar.unpacked/node_modules',
  sources: [],
  build: copyToProgram,
};
