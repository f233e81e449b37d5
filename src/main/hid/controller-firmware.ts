import type { DeviceRecord, FirmwarePackage } from '#common/records/device.ts';
import { hasUpdate } from '#common/versions.ts';
import { findMode } from '../devices/catalogue/mode-lookup.ts';
import { copyOf } from '../devices/catalogue/read-only.ts';

/** Over the air, the device's package is the dongle's; the controller's own comes beside it. */
export function addControllerFirmware({ device, mode, fwVersion, dfuPackageInfo }: DeviceRecord): void {
  const [firmware] = [findMode(device)?.entry.PackedFirmware].flat();
  if (mode !== 'Wireless' || !dfuPackageInfo || !firmware) return;
  dfuPackageInfo.ControllerFirmware = {
    ...copyOf<FirmwarePackage>(firmware),
    hasUpdate: hasUpdate(fwVersion, firmware.Version),
  };
}
