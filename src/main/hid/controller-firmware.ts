import type { DeviceRecord, FirmwarePackage } from '#common/records/device.ts';
import { hasUpdate } from '#common/versions.ts';
import { findMode } from '../devices/catalogue/mode-lookup.ts';
import { copyOf } from '../devices/catalogue/read-only.ts';

/** The first of the firmware packages that the catalogue has for the controller's model. */
function packageInCatalogue({ device }: DeviceRecord): FirmwarePackage | undefined {
  // `PackedFirmware` is a single package for some models, and a list for others.
  const packages = findMode(device)?.entry.PackedFirmware;
  const [firstPackage] = [packages].flat();
  return firstPackage && copyOf<FirmwarePackage>(firstPackage);
}

/** Adds the controller's own package to `dfuPackageInfo`, which is the receiver's package for a wireless controller. */
export function addControllerFirmware(record: DeviceRecord): void {
  const receiverPackage = record.mode === 'Wireless' && record.dfuPackageInfo;
  const controllerPackage = packageInCatalogue(record);
  if (!receiverPackage || !controllerPackage) return;
  const isOutdated = hasUpdate(record.fwVersion, controllerPackage.Version);
  receiverPackage.ControllerFirmware = { ...controllerPackage, hasUpdate: isOutdated };
}
