import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';

/** The project's folder. Ends with a separator. */
export const root = fileURLToPath(new URL('..', import.meta.url));
export const inProject = (...path: string[]): string => join(root, ...path);

interface Manifest {
  name: string;
  version: string;
  /** From this id, the installer derives the GUID by which a new version finds the installed one. */
  appId: string;
  /** Only the native packages. The build bundles all others that the program uses. */
  dependencies: Record<string, string>;
}

export const manifest = JSON.parse(readFileSync(inProject('package.json'), 'utf8')) as Manifest;

export const appFolder = inProject('dist/app');
export const benchFolder = inProject('dist/bench');
