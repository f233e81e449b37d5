import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, readdirSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { appFolder, inProject } from '../shared/project.ts';
import type { Part } from './parts.ts';

const usedByAll = ['package.json', 'package-lock.json', 'tools/build'].map((path) => inProject(path));

const filesIn = (path: string): string[] =>
  statSync(path, { throwIfNoEntry: false })?.isDirectory()
    ? readdirSync(path, { recursive: true, encoding: 'utf8' })
        .sort()
        .map((name) => join(path, name))
    : [path];

/** Changes with every file that is edited, added, renamed or deleted. */
export function fingerprint(paths: string[]): string {
  const hash = createHash('sha1');
  for (const file of paths.flatMap(filesIn)) {
    const found = statSync(file, { throwIfNoEntry: false });
    if (found?.isFile() && !file.endsWith('.test.ts'))
      hash.update(`${file}\n${found.mtimeMs} ${found.size}\n`);
  }
  return hash.digest('hex');
}

const stampFile = (part: Part): string => inProject('dist/stamps', part.output);

/** Take it before the build: what is edited meanwhile then counts as a change. */
export const currentStamp = (part: Part): string =>
  fingerprint([...usedByAll, ...part.sources.map((path) => inProject(path))]);

export function isFresh(part: Part, stamp: string): boolean {
  const file = stampFile(part);
  return existsSync(join(appFolder, part.output)) && existsSync(file) && readFileSync(file, 'utf8') === stamp;
}

export function rememberStamp(part: Part, stamp: string): void {
  mkdirSync(inProject('dist/stamps'), { recursive: true });
  writeFileSync(stampFile(part), stamp);
}
