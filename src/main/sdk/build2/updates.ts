import { readFile } from 'node:fs/promises';
import type { DeviceRecord, FirmwarePackage } from '#common/records/device.ts';
import { findMode } from '../../devices/catalogue/mode-lookup.ts';
import { firmwareUpdates } from '../../devices/firmware/firmware-updates.ts';
import { packageFile } from '../../devices/firmware/package-file.ts';
import { deviceEventEmitter } from '../../events/event-channels.ts';
import { appStore } from '../../store/app-store.ts';
import { nativeFirmware, type NativeDevice } from '../arrivals.ts';
import type { UpdateWish } from '../native-model.ts';
import type { Library } from './places.ts';

/** The controller, or the dongle that it is behind, comes back as a drive. */
const TAKE_FIRMWARE = [0, 242, 0, 4, 246];

/** A drive says little about itself, so the program notes which one it is to expect. */
function expectDrive({ device }: DeviceRecord, ManualPackagePath?: string): void {
  const { entry, mode } = findMode(device)!;
  appStore.dispatch('setLastUDiskUpdateInfo', {
    UdiskProductName: mode.UdiskProductName ?? entry.UdiskProductName ?? '',
    UDiskVersionId: mode.UDiskVersionId ?? entry.UDiskVersionId ?? '',
    Type: device.type as string | number,
    ...(ManualPackagePath && { ManualPackagePath }),
  });
}

export function becomeDrive({ record, vendorInterface, file }: UpdateWish<Library>): void {
  if (!vendorInterface.isOpen) return deviceEventEmitter.emit('promptMsg', 'UpdateFailed');
  expectDrive(record, file);
  firmwareUpdates.expect();
  vendorInterface.write(TAKE_FIRMWARE);
  deviceEventEmitter.emit('onDfuProgressChanged', { ret: 0, progress: 1 });
}

/** By the library's count, the part of a controller that is updated. */
const PART = 1;
const DURATION = 30;
const LONGEST_SILENCE = 60_000;

/** Without becoming a drive: the library brings the firmware, and tells how it goes on. */
export function updateByLibrary({ library, handle }: NativeDevice<Library>, firmware: FirmwarePackage): void {
  void firmwareUpdates.start({ EstimatedDuration: DURATION, ...firmware }, async (tell) => {
    const file = await readFile(await packageFile(firmware));
    await new Promise<void>((resolve) => {
      const follow = (progress: number, status: number): void => {
        timer.refresh();
        tell({ ret: Math.min(status, 1), progress });
        if (status < 0 || progress >= 100) end();
      };
      const end = (): void => {
        clearTimeout(timer);
        nativeFirmware.off('progress', follow);
        resolve();
      };
      const timer = setTimeout(end, LONGEST_SILENCE);
      nativeFirmware.on('progress', follow);
      library
        .UpdateFirmware(handle, PART, file, file.length, null, 0)
        .then((status) => status < 0 && follow(0, status), end);
    });
  });
}
