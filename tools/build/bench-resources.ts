import { randomUUID } from 'node:crypto';
import { mkdirSync, writeFileSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { benchFolder, manifest } from '../project.ts';
import { firmwarePackages, probePackages, writeDigests } from './firmware-files.ts';

const releaseNotes = {
  V6: { en_US: { content: '\n#### Update Explanation\n\n1. Nothing new\n2. It is the bench’s own\n' } },
};

function writeResource(path: string, text: string): void {
  const file = join(benchFolder, path);
  mkdirSync(dirname(file), { recursive: true });
  writeFileSync(file, text);
}

/** Writes the files that the program on the bench finds beside itself, as an installed program does. */
export function writeBenchResources(): void {
  // Random ids take the place of firmware, so that the program rejects packages of earlier builds by their digests.
  for (const path of [...firmwarePackages, ...probePackages])
    writeResource(`resources/dfu/${path}`, `${basename(path)}\n${randomUUID()}`);
  writeDigests(join(benchFolder, 'resources/dfu'));
  writeResource('resources/dfu/release-notes.json', JSON.stringify(releaseNotes));
  writeResource('resources/app-update.yml', `updaterCacheDirName: ${manifest.name}-updater\n`);
}
