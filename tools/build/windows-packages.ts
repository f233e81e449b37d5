import { copyFileSync, mkdirSync, rmSync } from 'node:fs';
import { cp } from 'node:fs/promises';
import { capture } from '../programs/run.ts';
import { inProject } from '../project.ts';
import { bringUpToDate, type Part } from './freshness.ts';

async function install(): Promise<void> {
  const folder = inProject('dist/windows');
  mkdirSync(folder, { recursive: true });
  for (const file of ['package.json', 'package-lock.json'])
    copyFileSync(inProject(file), `${folder}/${file}`);
  const command = 'npm ci --omit=dev --os=win32 --cpu=ia32 --ignore-scripts --prefer-offline';
  const { code, output } = await capture(command, [], { cwd: folder, shell: true });
  if (code !== 0) throw new Error(`The packages for Windows could not be installed.\n${output}`);
}

/** Some native packages have a package of their own for each platform, and npm installs only this machine's. */
export const windowsPackages: Part = { output: 'windows/node_modules', sources: [], build: install };

/** As in a release: the first is for the program, the second for the scripts that bring firmware. */
const places = ['dist/app/node_modules', 'dist/app.asar.unpacked/node_modules'];

async function copy(): Promise<void> {
  await bringUpToDate(windowsPackages);
  for (const place of places) {
    rmSync(inProject(place), { recursive: true, force: true });
    await cp(inProject('dist/windows/node_modules'), inProject(place), { recursive: true });
  }
}

/** For `npm start` on Windows: the project's own are for this machine's Node, which has 64 bits, and Electron has 32. */
export const startedPackages: Part = { output: 'app.asar.unpacked/node_modules', sources: [], build: copy };
