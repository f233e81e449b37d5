import { createHash } from 'node:crypto';
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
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

/** The firmware of every model and mode, in all its variants, with the digests that are known. */
export const digests = new Map(
  modelTable
    .flatMap((row) => [row, ...(row.Modes ?? [])])
    .flatMap(({ PackedFirmware }) => PackedFirmware ?? [])
    .flatMap(({ Path, MD5 }) => [[withoutKey(Path), undefined] as const, [Path, MD5] as const]),
);

/** Packages that only find out what a drive is. */
export const probes = [
  ...new Set(chips.flatMap((chip) => keyTypes.map((keyType) => probePath(keyType, chip)))),
];

/** Files without which controllers can't be updated, or not be set up at all. */
export function missingFirmware(folder: string): string[] {
  const names = [
    ...Object.keys(workers).map((name) => `${name}.js`),
    ...libraries.map((name) => `${name}.dll`),
    ...probes,
  ];
  const isDamaged = (path: string, digest: string | undefined): boolean =>
    digest !== undefined &&
    createHash('md5')
      .update(readFileSync(join(folder, path)))
      .digest('hex') !== digest;
  const isThere = (path: string): boolean => existsSync(join(folder, path));
  return [
    ...[...names, ...digests.keys()].filter((path) => !isThere(path)),
    ...[...digests]
      .filter(([path, digest]) => isThere(path) && isDamaged(path, digest))
      .map(([path]) => `${path} (another one)`),
  ];
}
