import { createHash } from 'node:crypto';
import { existsSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { FirmwareNotes } from '../../src/common/records/reports.ts';
import { chips, keyTypes, probePath, withoutKey } from '../../src/main/devices/catalogue/package-variants.ts';
import { modelTable } from '../../src/main/devices/catalogue/model-table.ts';

/** The worker scripts that flash firmware: the name that the program uses, and the name of the bench's stand-in. */
export const workers = {
  upgradWoker: 'upgrad-woker',
  udiskUpgradWoker: 'udisk-upgrad-woker',
  z9proUpdateWorker: 'z9pro-update-worker',
};
/** The native libraries that connect the program to controllers, or flash them. */
const nativeLibraries = [
  'tovaniuniapis_x86_v1.0.16',
  'tovaniuniapis_z8m2_x86_v2606151',
  'jl_firmware_upgrade_x86',
  'JL_upgradeUtility_x86',
  'XInputUtil_x86',
];

/**
 * The paths of the firmware packages for every model and mode, each also in its variant for controllers without key.
 */
export const firmwarePackages = [
  ...new Set(
    modelTable
      .flatMap((row) => [row, ...(row.Modes ?? [])])
      .flatMap(({ PackedFirmware }) => PackedFirmware ?? [])
      .flatMap(({ Path }) => [withoutKey(Path), Path]),
  ),
];

/** The paths of packages that contain no firmware: they only find out the chip and the key type of a drive. */
export const probePackages = [
  ...new Set(chips.flatMap((chip) => keyTypes.map((keyType) => probePath(keyType, chip)))),
];

/** Writes `digests.json`, by which the program recognises packages that were changed or damaged. */
export function writeDigests(folder: string): void {
  const names = existsSync(join(folder, 'packages')) ? readdirSync(join(folder, 'packages')) : [];
  const digests = names.map((name) => {
    const bytes = readFileSync(join(folder, 'packages', name));
    return [`packages/${name}`, createHash('md5').update(bytes).digest('hex')] as const;
  });
  writeFileSync(join(folder, 'digests.json'), JSON.stringify(Object.fromEntries(digests)));
}

/** The entries that `release-notes.json` must have: players read there what is new in the firmware. */
const packagesWithNotes = [
  ...['V6ADC', 'V6Dongle', 'Z8MPro', 'YQDongle', 'Z9Lite', 'Z8M2Internal', 'Z8M2International'],
  ...['H5ProCE', 'W4_8K', 'Z9CE', 'P6S'],
];

/** The entries that the release notes in a folder lack. */
export function packagesWithoutNotes(folder: string): string[] {
  const file = join(folder, 'release-notes.json');
  const notes = existsSync(file) ? (JSON.parse(readFileSync(file, 'utf8')) as FirmwareNotes) : {};
  return packagesWithNotes.filter((name) => !notes[name]?.en_US?.content);
}

/**
 * The files that a folder lacks, and without which controllers can't be updated, or not be set up at all. Empty files
 * count as missing.
 */
export function missingFirmware(folder: string): string[] {
  const names = [
    ...Object.keys(workers).map((name) => `${name}.js`),
    ...nativeLibraries.map((name) => `${name}.dll`),
    ...probePackages,
    ...firmwarePackages,
  ];
  return names.filter((name) => !statSync(join(folder, name), { throwIfNoEntry: false })?.size);
}
