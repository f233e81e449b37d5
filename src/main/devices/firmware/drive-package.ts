import { existsSync } from 'node:fs';
import { isAbsolute } from 'node:path';
import type { FirmwarePackage } from '#common/records/device.ts';
import { appStore } from '../../store/app-store.ts';
import { getDfuPackageByUDiskProductName, notedFor, type DriveKind } from '../catalogue/drive-packages.ts';
import { withoutKey } from '../catalogue/package-variants.ts';
import type { IdentifiedDrive } from './identify-drive.ts';

/** A file that the user chose serves for one update. A bad one would otherwise come back at every further try. */
export function forgetChosenFile(kind: DriveKind): void {
  const noted = notedFor(kind);
  if (noted) appStore.dispatch('setLastUDiskUpdateInfo', { ...noted, ManualPackagePath: '' });
}

/** What a drive takes, in the variant for its keys. */
export function packageForDrive(drive: IdentifiedDrive): FirmwarePackage | undefined {
  const firmware = getDfuPackageByUDiskProductName(drive.productName, drive.versionId);
  if (!firmware?.Path) return undefined;
  const { Path, ManualPackagePath } = firmware;
  if (ManualPackagePath && !existsSync(ManualPackagePath)) {
    forgetChosenFile(drive);
    return packageForDrive(drive);
  }
  const variant = drive.keyType === 'No_Key' && !isAbsolute(Path) ? withoutKey(Path) : Path;
  return { ...firmware, Path: variant };
}
