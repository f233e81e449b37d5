import { chmodSync, mkdirSync, writeFileSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { modelTable } from '../../src/main/devices/catalogue/model-table.ts';
import { benchFolder, manifest } from '../project.ts';

const probes = ['QX_Key', 'QX_No_Key', 'YQ', 'HV', 'AD160', 'AC632N', 'JL703N_Key', 'JL703N_No_Key'];

/** Of every model and mode, and for controllers that were made with other keys. */
const packages = modelTable
  .flatMap((row) => [row, ...(row.Modes ?? [])])
  .flatMap(({ PackedFirmware }) => PackedFirmware ?? [])
  .flatMap(({ Path }) => [Path, Path.replace('_Key', '_No_Key')]);

/** Programs that the program runs, by their places. The second stands for the installer, and keeps what it is told. */
const commands = {
  'commands/powershell': `printf '%s' "$VELKORA_BENCH_DRIVES"`,
  'resources/elevate.exe': `printf '%s\\n' "$@" > "$VELKORA_BENCH_DATA/installer.txt"`,
};

function write(path: string, text: string): string {
  const file = join(benchFolder, path);
  mkdirSync(dirname(file), { recursive: true });
  writeFileSync(file, text);
  return file;
}

/** What lies around an installed program. A firmware package holds nothing but its own name. */
export function writeBenchResources(): void {
  for (const path of [...packages, ...probes.map((name) => `packages/${name}.ufw`)])
    write(`resources/dfu/${path}`, basename(path));
  for (const [path, script] of Object.entries(commands))
    chmodSync(write(path, `#!/bin/sh\n${script}\n`), 0o755);
  write('resources/app-update.yml', `updaterCacheDirName: ${manifest.name}-updater\n`);
}
