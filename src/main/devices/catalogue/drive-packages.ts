import type { FirmwarePackage } from '#common/records/device.ts';
import { appStore } from '#main/store/app-store.ts';
import { log } from '#main/support/log.ts';
import { modelTable } from './model-table.ts';
import { probePath } from './package-variants.ts';
import { copyOf, type DeepReadonly } from './read-only.ts';
import type { ModelEntry } from './types.ts';

type Entry = DeepReadonly<ModelEntry>;
type Package = DeepReadonly<FirmwarePackage>;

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
): FirmwarePackage | null {
  const found = findPackages(productName, versionId);
  if (!found) return null;
  const { entry, packages } = found;
  const { ProductName, Cover } = entry;

  const noted = appStore.getters.getLastUDiskUpdateInfo;
  const isNoted =
    noted.UdiskProductName === productName && (!noted.UDiskVersionId || noted.UDiskVersionId === versionId);
  const only = packages.length === 1 ? packages[0] : undefined;
  const expected = isNoted ? (packages.find(({ Type }) => Type === noted.Type) ?? only) : undefined;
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
