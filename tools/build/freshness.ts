import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, readdirSync, statSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { inProject } from '../project.ts';

/** A part of the output folder that is built on its own. */
export interface Part {
  /** A file or folder that exists once the part was built. */
  output: string;
  /** The files and folders from which the part is built. When one changes, the part is stale. */
  sources: string[];
  build(): Promise<unknown>;
}

const commonSources = ['package.json', 'package-lock.json', 'tools/build'].map((path) => inProject(path));

/** The path itself, or everything inside if it's a folder. */
const filesIn = (path: string): string[] =>
  statSync(path, { throwIfNoEntry: false })?.isDirectory()
    ? readdirSync(path, { recursive: true, encoding: 'utf8' })
        .sort()
        .map((name) => join(path, name))
    : [path];

/** A hash that changes when a file in these paths is edited, added, renamed or deleted. Unit tests don't count. */
export function fingerprint(paths: string[]): string {
  const hash = createHash('sha1');
  for (const file of paths.flatMap(filesIn)) {
    const status = statSync(file, { throwIfNoEntry: false });
    if (status?.isFile() && !file.endsWith('.test.ts'))
      hash.update(`${file}\n${status.mtimeMs} ${status.size}\n`);
  }
  return hash.digest('hex');
}

/** Builds the part if it is missing, or if its sources have changed since the last build. */
export async function buildIfStale({ output, sources, build }: Part): Promise<void> {
  const fingerprintFile = inProject('dist/stamps', output);
  // Computed before the build, so that sources edited during the build count as changed the next time.
  const newFingerprint = fingerprint([...commonSources, ...sources.map((path) => inProject(path))]);
  const isBuilt = existsSync(inProject('dist', output)) && existsSync(fingerprintFile);
  if (isBuilt && readFileSync(fingerprintFile, 'utf8') === newFingerprint) return;
  await build();
  mkdirSync(dirname(fingerprintFile), { recursive: true });
  writeFileSync(fingerprintFile, newFingerprint);
}
