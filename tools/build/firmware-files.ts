import { createHash } from 'node:crypto';
import { existsSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { FirmwareNotes } from '../../src/common/records/reports.ts';
import {
  chips,
  keyTypes,
  probePackagePath,
  noKeyVariantOf,
} from '../../src/main/devices/catalogue/package-variants.ts';
import { modelTable } from '../../src/main/devices/catalogue/model-table.ts';

/** The scripts that flash firmware, each with the name of its replacement in `bench/firmware/workers`. */
export const flashScripts = {
  upgradWoker: 'upgrad-woker',
  udiskUpgradWoker: 'udisk-upgrad-woker',
  z9proUpdateWorker: 'z9pro-update-worker',
};
const nativeLibraries = [
  'tovaniuniapis_x86_v1.0.16',
  'tovaniuniapis_z8m2_x86_v2606151',
  'jl_firmware_upgrade_x86',
  'JL_upgradeUtility_x86',
  'XInputUtil_x86',
];

/** All firmware packages in the catalogue, also their variants for the key type `No_Key`. */
export const firmwarePackages = [
  ...new Set(
    modelTable
      .flatMap((row) => [row, ...(row.Modes ?? [])])
      .flatMap(({ PackedFirmware }) => PackedFirmware ?? [])
      .flatMap(({ Path }) => [noKeyVariantOf(Path), Path]),
  ),
];

/** Packages without firmware, with which the native library asks a drive for its model ("probes" it). */
export const probePackages = [
  ...new Set(chips.flatMap((chip) => keyTypes.map((keyType) => probePackagePath(keyType, chip)))),
];

/** Writes `digests.json`, by which the program recognises firmware packages that were changed or damaged. */
export function writeDigests(folder: string): void {
  const packagesFolder = join(folder, 'packages');
  const names = existsSync(packagesFolder) ? readdirSync(packagesFolder) : [];
  const digests: Record<string, string> = {};
  for (const name of names) {
    const bytes = readFileSync(join(packagesFolder, name));
    digests[`packages/${name}`] = createHash('md5').update(bytes).digest('hex');
  }
  writeFileSync(join(folder, 'digests.json'), JSON.stringify(digests));
}

/** The packages for which `release-notes.json` should tell players what is new. */
const packagesWithNotes = [
  'V6ADC',
  'V6Dongle',
  'Z8MPro',
  'YQDongle',
  'Z9Lite',
  'Z8M2Internal',
  'Z8M2International',
  'H5ProCE',
  'W4_8K',
  'Z9CE',
  'P6S',
];

export function packagesWithoutNotes(folder: string): string[] {
  const file = join(folder, 'release-notes.json');
  const notes = existsSync(file) ? (JSON.parse(readFileSync(file, 'utf8')) as FirmwareNotes) : {};
  return packagesWithNotes.filter((name) => !notes[name]?.en_US?.content);
}

/** Returns the scripts, libraries and packages that a release needs in this folder, but that are missing or empty. */
export function missingFirmwareFiles(folder: string): string[] {
  const neededFiles = [
    ...Object.keys(flashScripts).map((name) => `${name}.js`),
    ...nativeLibraries.map((name) => `${name}.dll`),
    ...probePackages,
    ...firmwarePackages,
  ];
  const sizeOf = (file: string): number => statSync(join(folder, file), { throwIfNoEntry: false })?.size ?? 0;
  return neededFiles.filter((file) => sizeOf(file) === 0);
}
