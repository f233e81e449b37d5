import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';

/** The project's folder. */
export const root = fileURLToPath(new URL('..', import.meta.url));
/** The absolute path of a file or folder in the project. */
export const inProject = (...path: string[]): string => join(root, ...path);

interface Manifest {
  name: string;
  version: string;
  /** The installer derives its GUID from this id. By that GUID, a new version finds the installed one. */
  appId: string;
  dependencies: Record<string, string>;
}

export const manifest = JSON.parse(readFileSync(inProject('package.json'), 'utf8')) as Manifest;

/** The folder of the built program. Electron starts it from there, and a release contains it. */
export const appFolder = inProject('dist/app');
/** The folder of the built bench. */
export const benchFolder = inProject('dist/bench');
