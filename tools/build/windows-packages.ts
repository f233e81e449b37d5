import { copyFileSync, mkdirSync } from 'node:fs';
import { capture } from '../programs/run.ts';
import { inProject } from '../project.ts';
import type { Part } from './freshness.ts';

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
