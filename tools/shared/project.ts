import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';

export const root = fileURLToPath(new URL('../..', import.meta.url));
export const inProject = (...path: string[]): string => join(root, ...path);
export const appFolder = inProject('dist/app');

interface Manifest {
  name: string;
  version: string;
  dependencies?: Record<string, string>;
}

export const manifest = JSON.parse(readFileSync(inProject('package.json'), 'utf8')) as Manifest;
