import { createHash } from 'node:crypto';
import { existsSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { FirmwareNotes } from '../../src/common/records/reports.ts';
import { chips, keyTypes, probePath, withoutKey } from '../../src/main/devices/catalogue/package-variants.ts';
import { modelTable } from '../../src/main/devices/catalogue/model-table.ts';

/** The scripts that bring firmware, by the names that the program knows, with those that the bench has for them. */
export const workers = {
  upgradWoker: 'upgrad-woker',
  udiskUpgradWoker: 'udisk-upgrad-woker',
  z9proUpdateWorker: 'z9pro-update-worker',
};
const libraries = [
  'tovaniuniapis_x86_v1.0.16',
  'tovaniuniapis_z8m2_x86_v2606151',
  'jl_firmware_upgrade_x86',
  'JL_upgradeUtility_x86',
  'XInputUtil_x86',
];

/** The firmware of every model and mode, in all its variants. */
export const packages = [
  ...new Set(
    modelTable
      .flatMap((row) => [row, ...(row.Modes ?? [])])
      .flatMap(({ PackedFirmware }) => PackedFirmware ?? [])
      .flatMap(({ Path }) => [withoutKey(Path), Path]),
  ),
];

/** Packages that only find out what a drive is. */
export const probes = [
  ...new Set(chips.flatMap((chip) => keyTypes.map((keyType) => probePath(keyType, chip)))),
];

/** Tells the program what each package in the folder is to hold. */
export function writeDigests(folder: string): void {
  const names = existsSync(join(folder, 'packages')) ? readdirSync(join(folder, 'packages')) : [];
  const digests = names.map((name) => {
    const bytes = readFileSync(join(folder, 'packages', name));
    return [`packages/${name}`, createHash('md5').update(bytes).digest('hex')] as const;
  });
  writeFileSync(join(folder, 'digests.json'), JSON.stringify(Object.fromEntries(digests)));
}

/** Players are told what is new in them. */
const packagesWithNotes = [
  ...['V6ADC', 'V6Dongle', 'Z8MPro', 'YQDongle', 'Z9Lite', 'Z8M2Internal', 'Z8M2International'],
  ...['H5ProCE', 'W4_8K', 'Z9CE', 'P6S'],
];

export function packagesWithoutNotes(folder: string): string[] {
  const file = join(folder, 'release-notes.json');
  const notes = existsSync(file) ? (JSON.parse(readFileSync(file, 'utf8')) as FirmwareNotes) : {};
  return packagesWithNotes.filter((name) => !notes[name]?.en_US?.content);
}

/** Files without which controllers can't be updated, or not be set up at all. An empty one is none. */
export function missingFirmware(folder: string): string[] {
  const names = [
    ...Object.keys(workers).map((name) => `${name}.js`),
    ...libraries.map((name) => `${name}.dll`),
    ...probes,
    ...packages,
  ];
  return names.filter((name) => !statSync(join(folder, name), { throwIfNoEntry: false })?.size);
}
