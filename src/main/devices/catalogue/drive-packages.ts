import type { FirmwarePackage } from '#common/records/device.ts';
import type { DriveNeeds, UDiskUpdateInfo } from '#common/store/state.ts';
import { appStore } from '#main/store/app-store.ts';
import { log } from '#main/support/log.ts';
import { findMode, type DeviceIds } from './mode-lookup.ts';
import { modelTable } from './model-table.ts';
import { probePackagePath } from './package-variants.ts';
import { copyOf, type DeepReadonly } from './read-only.ts';
import type { ModelEntry } from './types.ts';

type Entry = DeepReadonly<ModelEntry>;
type Package = DeepReadonly<FirmwarePackage>;

/**
 * What a drive tells about itself. Several editions of a model, or even several models, can be the same kind of drive.
 */
export interface DriveKind {
  productName: string;
  /** Empty if drives with any version id are of this kind. */
  versionId: string;
}

/**
 * The kind of drive that a device becomes for an update. If a controller is connected through a receiver that has
 * firmware of its own, that is the receiver's kind. Throws if the catalogue lacks the device.
 */
export function driveKindOf(device: DeviceIds): DriveKind {
  const match = findMode(device);
  if (!match) throw new Error('The catalogue lacks this device');
  const { entry, mode } = match;
  // A receiver's entry has no modes. It's found by its package, which must be the same object as in the controller's
  // mode, not just an equal one.
  const receiver = modelTable.find(
    ({ Modes, PackedFirmware }) => !Modes && PackedFirmware === mode.PackedFirmware,
  );
  // A drive name of the mode itself comes before the receiver's, and that before the model's.
  const named = [mode, receiver, entry].find((candidate) => candidate?.UdiskProductName);
  return { productName: named?.UdiskProductName ?? '', versionId: named?.UDiskVersionId ?? '' };
}

/**
 * The note on the package that the next drive of this kind gets. It's made when a controller is told to restart as a
 * drive. An empty version id in a note stands for all version ids.
 */
export const noteFor = ({ productName, versionId }: DriveKind): UDiskUpdateInfo | undefined =>
  appStore.state.AppModel.lastUDiskUpdateInfo.find(
    ({ UdiskProductName, UDiskVersionId }) =>
      UdiskProductName === productName && (!UDiskVersionId || UDiskVersionId === versionId),
  );

/**
 * The packages for a kind of drive, and the model's entry in the catalogue. Undefined if the catalogue lacks the drive.
 */
function findPackages({
  productName,
  versionId,
}: DriveKind): { entry: Entry; packages: readonly Package[] } | undefined {
  for (const entry of modelTable)
    // Some modes have a drive name and a package of their own.
    for (const { UdiskProductName, UDiskVersionId, PackedFirmware } of [entry, ...(entry.Modes ?? [])]) {
      const fitsVersionId = UDiskVersionId === undefined || UDiskVersionId === versionId;
      const isSameKind = UdiskProductName === productName && fitsVersionId;
      if (isSameKind && PackedFirmware) return { entry, packages: [PackedFirmware].flat() };
    }
  return undefined;
}

/** Guesses from the PC's time zone whether a controller needs the package for China or the international one. */
function packageByTimeZone(model: string, packages: readonly Package[]): Package | undefined {
  const zone = Intl.DateTimeFormat().resolvedOptions().timeZone;
  const type = /Shanghai|Hong_Kong|Macau/.test(zone) ? 'Internal' : 'International';
  log.warn(`${model} udisk update fallback, timezone: ${zone}, type: ${type}`);
  return packages.find(({ Type }) => Type === type);
}

/**
 * The package that most likely fits: for some models, the PC's time zone tells it. For the others, it's the first one.
 */
function guessPackage(
  { Model, PackageByTimeZone }: Entry,
  packages: readonly Package[],
): Package | undefined {
  const likelyPackage = PackageByTimeZone ? packageByTimeZone(Model, packages) : undefined;
  return likelyPackage ?? packages[0];
}

/**
 * The firmware package for this kind of drive. Null if the catalogue has none. `needs` tells which of several packages
 * it is, and whether the player has chosen a file instead. By default, that is the note on the next drive of this kind.
 * If there is none, the package is guessed.
 */
export function getDfuPackageByUDiskProductName(
  productName: string,
  versionId: string,
  needs: DriveNeeds | undefined = noteFor({ productName, versionId }),
): FirmwarePackage | null {
  const found = findPackages({ productName, versionId });
  if (!found) return null;
  const { entry, packages } = found;
  const neededPackage = needs && findPackageOfType(packages, needs.Type);
  const firmware = neededPackage ?? guessPackage(entry, packages);
  if (!firmware) return null;
  const namedFirmware = { ...firmware, ProductName: entry.ProductName, Cover: entry.Cover };
  // A file that the player has chosen only replaces the needed package, never a guessed one.
  const chosenFile = neededPackage && needs?.ManualPackagePath;
  if (!chosenFile) return copyOf<FirmwarePackage>(namedFirmware);
  return copyOf<FirmwarePackage>({ ...namedFirmware, Path: chosenFile, ManualPackagePath: chosenFile });
}

/** The package of this type. If there is only one package, it fits every type. */
function findPackageOfType(packages: readonly Package[], type: string | number): Package | undefined {
  const onlyPackage = packages.length === 1 ? packages[0] : undefined;
  return packages.find(({ Type }) => String(Type) === String(type)) ?? onlyPackage;
}

/** The package that lets the native library ask a drive with this key type and chip for its model. */
export const getCommonPackageUfwPackage = (keyType: string, chip = '695'): FirmwarePackage => ({
  Version: '1.0.0',
  Path: probePackagePath(keyType, chip),
});
