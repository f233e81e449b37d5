import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, readdirSync, statSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { inProject } from '../project.ts';

/** One piece of the output folder. */
export interface Part {
  /** The file or folder that shows that the part was built. */
  output: string;
  /** Files and folders whose change makes it stale. */
  sources: string[];
  build(): Promise<unknown>;
}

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

/** Builds the part unless it is as its sources are. */
export async function bringUpToDate({ output, sources, build }: Part): Promise<void> {
  const stampFile = inProject('dist/stamps', output);
  // Taken before the build: what is edited meanwhile then counts as a change.
  const stamp = fingerprint([...usedByAll, ...sources.map((path) => inProject(path))]);
  const isBuilt = existsSync(inProject('dist', output)) && existsSync(stampFile);
  if (isBuilt && readFileSync(stampFile, 'utf8') === stamp) return;
  await build();
  mkdirSync(dirname(stampFile), { recursive: true });
  writeFileSync(stampFile, stamp);
}
