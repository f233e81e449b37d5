import { existsSync } from 'node:fs';
import { isAbsolute } from 'node:path';
import type { FirmwarePackage } from '#common/records/device.ts';
import { appStore } from '../../store/app-store.ts';
import { getDfuPackageByUDiskProductName, notedFor, type DriveKind } from '../catalogue/drive-packages.ts';
import { withoutKey } from '../catalogue/package-variants.ts';
import type { IdentifiedDrive } from './identify-drive.ts';

/** Drops the file that the player chose. It serves for one update, so that a bad one isn't used at each retry. */
export function forgetChosenFile(kind: DriveKind): void {
  const note = notedFor(kind);
  if (note) appStore.dispatch('setLastUDiskUpdateInfo', { ...note, ManualPackagePath: '' });
}

/** The firmware for a drive, in the variant for its firmware key. Undefined if there is none. */
export function packageForDrive(drive: IdentifiedDrive): FirmwarePackage | undefined {
  const firmware = getDfuPackageByUDiskProductName(drive.productName, drive.versionId);
  if (!firmware?.Path) return undefined;
  const { Path, ManualPackagePath } = firmware;
  if (ManualPackagePath && !existsSync(ManualPackagePath)) {
    forgetChosenFile(drive);
    return packageForDrive(drive);
  }
  const needsOtherVariant = drive.keyType === 'No_Key' && !isAbsolute(Path);
  return { ...firmware, Path: needsOtherVariant ? withoutKey(Path) : Path };
}
