import { existsSync } from 'node:fs';
import type { FirmwarePackage } from '#common/records/device.ts';
import { appStore } from '../../store/app-store.ts';
import { getDfuPackageByUDiskProductName, noteFor, type DriveKind } from '../catalogue/drive-packages.ts';
import { noKeyVariantOf } from '../catalogue/package-variants.ts';
import type { IdentifiedDrive } from './identify-drive.ts';

/**
 * Forgets the firmware file that the player has chosen for this kind of drive. It's meant for a single update: a bad
 * file would otherwise be flashed again at each retry.
 */
export function forgetChosenFile(kind: DriveKind): void {
  const note = noteFor(kind);
  if (note) appStore.dispatch('setLastUDiskUpdateInfo', { ...note, ManualPackagePath: '' });
}

/**
 * The package to flash to a drive, in the variant that works on it. If the player has chosen a file for this kind of
 * drive, the package has the path of that file. Undefined if the catalogue has no package.
 */
export function packageForDrive(drive: IdentifiedDrive): FirmwarePackage | undefined {
  const firmware = getDfuPackageByUDiskProductName(drive.productName, drive.versionId);
  if (!firmware?.Path) return undefined;
  const { Path, ManualPackagePath: chosenFile } = firmware;
  const isChosenFileMissing = !!chosenFile && !existsSync(chosenFile);
  if (isChosenFileMissing) {
    // The player has moved or deleted the file. Once it's forgotten, this function returns the program's own package.
    forgetChosenFile(drive);
    return packageForDrive(drive);
  }
  // A file that the player has chosen has no variant for another key type.
  const needsNoKeyVariant = drive.keyType === 'No_Key' && !chosenFile;
  return { ...firmware, Path: needsNoKeyVariant ? noKeyVariantOf(Path) : Path };
}
