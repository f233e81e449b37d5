import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';

export const root = fileURLToPath(new URL('..', import.meta.url));
export const inProject = (...path: string[]): string => join(root, ...path);

interface Manifest {
  name: string;
  version: string;
  /** Decides the installer's GUID, by which a new version finds the installed one. */
  appId: string;
  dependencies: Record<string, string>;
}

export const manifest = JSON.parse(readFileSync(inProject('package.json'), 'utf8')) as Manifest;

/** The built program, as Electron starts it and a release holds it. */
export const appFolder = inProject('dist/app');
/** The built bench. */
export const benchFolder = inProject('dist/bench');
