import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { appFolder, manifest } from '../shared/project.ts';

/**
 * Makes the output folder a program that Electron starts: what lies beside the installed program
 * then lies beside this folder.
 */
export async function writeAppManifest(): Promise<void> {
  const { name, version } = manifest;
  mkdirSync(appFolder, { recursive: true });
  writeFileSync(
    join(appFolder, 'package.json'),
    JSON.stringify({ name, version, type: 'module', main: 'main.js' }),
  );
}
