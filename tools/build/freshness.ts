import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, readdirSync, statSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { inProject } from '../project.ts';

/** A part of the output folder `dist` that is built on its own. */
export interface Part {
  /** A file or folder in `dist` that exists once the part was built. */
  output: string;
  /** The files and folders from which the part is built. When one changes, the part is stale. */
  sources: string[];
  build(): Promise<unknown>;
}

/** When one of these changes, all parts are stale. */
const commonSources = ['package.json', 'package-lock.json', 'tools/build'];

/** Returns the paths of all that a folder contains, also in its inner folders. For a file, returns its own path. */
function pathsIn(path: string): string[] {
  const isFolder = statSync(path, { throwIfNoEntry: false })?.isDirectory();
  if (!isFolder) return [path];
  const names = readdirSync(path, { recursive: true, encoding: 'utf8' }).sort();
  return names.map((name) => join(path, name));
}

/** Returns a hash that changes when a file in these paths, except for tests, is edited, added, renamed or deleted. */
export function fingerprint(paths: string[]): string {
  const hash = createHash('sha1');
  for (const path of paths.flatMap(pathsIn)) {
    const status = statSync(path, { throwIfNoEntry: false });
    const isTest = path.endsWith('.test.ts');
    if (status?.isFile() && !isTest) hash.update(`${path}\n${status.mtimeMs} ${status.size}\n`);
  }
  return hash.digest('hex');
}

/** Builds a part if it is missing, or if its sources have changed since the last build. */
export async function buildIfStale({ output, sources, build }: Part): Promise<void> {
  const fingerprintFile = inProject('dist/stamps', output);
  const allSources = [...commonSources, ...sources].map((path) => inProject(path));
  // The fingerprint is computed before the build, so that edits during the build count the next time.
  const newFingerprint = fingerprint(allSources);
  const isBuilt = existsSync(inProject('dist', output)) && existsSync(fingerprintFile);
  const isFresh = isBuilt && readFileSync(fingerprintFile, 'utf8') === newFingerprint;
  if (isFresh) return;
  await build();
  mkdirSync(dirname(fingerprintFile), { recursive: true });
  writeFileSync(fingerprintFile, newFingerprint);
}
