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

/** All that a drive says about itself. */
export interface DriveKind {
  productName: string;
  versionId: string;
}

/** The drive that a controller becomes, or the receiver that it is behind. */
export function driveKindOf(device: DeviceIds): DriveKind {
  const { entry, mode } = findMode(device)!;
  const receiver = modelTable.find((row) => !row.Modes && row.PackedFirmware === mode.PackedFirmware);
  const named = [mode, receiver, entry].find((one) => one?.UdiskProductName);
  return { productName: named?.UdiskProductName ?? '', versionId: named?.UDiskVersionId ?? '' };
}

/** What was noted when one of this kind was last sent off for its firmware. */
export const notedFor = ({ productName, versionId }: DriveKind): UDiskUpdateInfo | undefined =>
  appStore.state.AppModel.lastUDiskUpdateInfo.find(
    ({ UdiskProductName, UDiskVersionId }) =>
      UdiskProductName === productName && (!UDiskVersionId || UDiskVersionId === versionId),
  );

/** An entry's own packages win over its modes', and a later mode's over an earlier one's. */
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

function packageByTimeZone(model: string, packages: readonly Package[]): Package | undefined {
  const zone = Intl.DateTimeFormat().resolvedOptions().timeZone;
  const type = /Shanghai|Hong_Kong|Macau/.test(zone) ? 'Internal' : 'International';
  log.warn(`${model} udisk update fallback, timezone: ${zone}, type: ${type}`);
  return packages.find(({ Type }) => Type === type);
}

/**
 * The package for a controller that takes new firmware as a drive. It says little about itself there,
 * so what was noted when the update began decides between several packages.
 */
export function getDfuPackageByUDiskProductName(
  productName: string,
  versionId: string,
  noted: DriveNeeds | undefined = notedFor({ productName, versionId }),
): FirmwarePackage | null {
  const found = findPackages(productName, versionId);
  if (!found) return null;
  const { entry, packages } = found;
  const { ProductName, Cover } = entry;

  const only = packages.length === 1 ? packages[0] : undefined;
  const expected = noted && (packages.find(({ Type }) => String(Type) === String(noted.Type)) ?? only);
  if (expected) {
    const Path = noted.ManualPackagePath;
    return copyOf<FirmwarePackage>({
      ...expected,
      ProductName,
      Cover,
      ...(Path && { Path, ManualPackagePath: Path }),
    });
  }

  const guessed = entry.PackageByTimeZone ? packageByTimeZone(entry.Model, packages) : undefined;
  const firmware = guessed ?? packages[0];
  return firmware ? copyOf<FirmwarePackage>({ ...firmware, ProductName, Cover }) : null;
}

export const getCommonPackageUfwPackage = (keyType: string, chip = '695'): FirmwarePackage => ({
  Version: '1.0.0',
  Path: probePath(keyType, chip),
});
