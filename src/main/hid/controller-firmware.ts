import type { DeviceRecord, FirmwarePackage } from '#common/records/device.ts';
import { hasUpdate } from '#common/versions.ts';
import { findMode } from '../devices/catalogue/mode-lookup.ts';
import { copyOf } from '../devices/catalogue/read-only.ts';

/**
 * Adds the controller's own firmware package to its record. Over a wireless connection, `dfuPackageInfo` describes the
 * firmware of the dongle.
 */
export function addControllerFirmware({ device, mode, fwVersion, dfuPackageInfo }: DeviceRecord): void {
  const [controllerPackage] = [findMode(device)?.entry.PackedFirmware].flat();
  if (mode !== 'Wireless' || !dfuPackageInfo || !controllerPackage) return;
  dfuPackageInfo.ControllerFirmware = {
    ...copyOf<FirmwarePackage>(controllerPackage),
    hasUpdate: hasUpdate(fwVersion, controllerPackage.Version),
  };
}
