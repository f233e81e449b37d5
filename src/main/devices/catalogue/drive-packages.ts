import type { FirmwarePackage } from '#common/records/device.ts';
import type { DriveNeeds, UDiskUpdateInfo } from '#common/store/state.ts';
import { appStore } from '#main/store/app-store.ts';
import { log } from '#main/support/log.ts';
import { findMode, type DeviceIds } from './mode-lookup.ts';
import { modelTable } from './model-table.ts';
import { probePath } from './package-variants.ts';
import { copyOf, type DeepReadonly } from './read-only.ts';
import type { ModelEntry } from './types.ts';

type Entry = DeepReadonly<ModelEntry>;
type Package = DeepReadonly<FirmwarePackage>;

/** What a drive tells about itself. Several editions, or even models, can have the same kind. */
export interface DriveKind {
  productName: string;
  versionId: string;
}

/** The kind of drive that a controller becomes, or its receiver if it is connected through one. */
export function driveKindOf(device: DeviceIds): DriveKind {
  const { entry, mode } = findMode(device)!;
  const receiver = modelTable.find((row) => !row.Modes && row.PackedFirmware === mode.PackedFirmware);
  const names = [mode, receiver, entry].find((row) => row?.UdiskProductName);
  return { productName: names?.UdiskProductName ?? '', versionId: names?.UDiskVersionId ?? '' };
}

/** What was noted when a controller was last told to restart as this kind of drive. */
export const notedFor = ({ productName, versionId }: DriveKind): UDiskUpdateInfo | undefined =>
  appStore.state.AppModel.lastUDiskUpdateInfo.find(
    ({ UdiskProductName, UDiskVersionId }) =>
      UdiskProductName === productName && (!UDiskVersionId || UDiskVersionId === versionId),
  );

/**
 * The packages for a kind of drive, and the model that they belong to. A model's own packages take precedence over
 * those of its modes, and a later mode's over an earlier one's.
 */
function findPackages(
  productName: string,
  versionId: string,
): { entry: Entry; packages: readonly Package[] } | undefined {
  for (const entry of modelTable) {
    const owner = [...(entry.Modes ?? []), entry].findLast(
      ({ UdiskProductName, UDiskVersionId = versionId, PackedFirmware }) =>
        PackedFirmware && UdiskProductName === productName && UDiskVersionId === versionId,
    );
    if (owner?.PackedFirmware) return { entry, packages: [owner.PackedFirmware].flat() };
  }
  return undefined;
}

/** Guesses between the packages for mainland China and for other countries. */
function packageByTimeZone(model: string, packages: readonly Package[]): Package | undefined {
  const zone = Intl.DateTimeFormat().resolvedOptions().timeZone;
  const type = /Shanghai|Hong_Kong|Macau/.test(zone) ? 'Internal' : 'International';
  log.warn(`${model} udisk update fallback, timezone: ${zone}, type: ${type}`);
  return packages.find(({ Type }) => Type === type);
}

/**
 * The package for a drive. If there are several for its kind, the note from the start of the update decides. Without a
 * note, the time zone does for some models, and the first package is taken for the others.
 */
export function getDfuPackageByUDiskProductName(
  productName: string,
  versionId: string,
  needs: DriveNeeds | undefined = notedFor({ productName, versionId }),
): FirmwarePackage | null {
  const found = findPackages(productName, versionId);
  if (!found) return null;
  const { entry, packages } = found;
  const { ProductName, Cover } = entry;

  const onlyPackage = packages.length === 1 ? packages[0] : undefined;
  const needed = needs && (packages.find(({ Type }) => String(Type) === String(needs.Type)) ?? onlyPackage);
  if (needed) {
    const Path = needs.ManualPackagePath;
    return copyOf<FirmwarePackage>({
      ...needed,
      ProductName,
      Cover,
      ...(Path && { Path, ManualPackagePath: Path }),
    });
  }

  const guessed = entry.PackageByTimeZone ? packageByTimeZone(entry.Model, packages) : undefined;
  const firmware = guessed ?? packages[0];
  return firmware ? copyOf<FirmwarePackage>({ ...firmware, ProductName, Cover }) : null;
}

/** The package that finds out which model a drive is, for this firmware key and chip. */
export const getCommonPackageUfwPackage = (keyType: string, chip = '695'): FirmwarePackage => ({
  Version: '1.0.0',
  Path: probePath(keyType, chip),
});
