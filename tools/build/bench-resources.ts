import { randomUUID } from 'node:crypto';
import { mkdirSync, writeFileSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { benchFolder, manifest } from '../project.ts';
import { packages, probes, writeDigests } from './firmware-files.ts';

const notes = {
  V6: { en_US: { content: '\n#### Update Explanation\n\n1. Nothing new\n2. It is the bench’s own\n' } },
};

function write(path: string, text: string): void {
  const file = join(benchFolder, path);
  mkdirSync(dirname(file), { recursive: true });
  writeFileSync(file, text);
}

/** What lies around an installed program. A firmware package holds its name, and something that nobody can know. */
export function writeBenchResources(): void {
  for (const path of [...packages, ...probes])
    write(`resources/dfu/${path}`, `${basename(path)}\n${randomUUID()}`);
  writeDigests(join(benchFolder, 'resources/dfu'));
  write('resources/dfu/release-notes.json', JSON.stringify(notes));
  write('resources/app-update.yml', `updaterCacheDirName: ${manifest.name}-updater\n`);
}
