import type { DeviceRecord } from '#common/records/device.ts';
import { findMode } from '../../devices/catalogue/mode-lookup.ts';
import { deviceEventEmitter } from '../../events/event-channels.ts';
import { appStore } from '../../store/app-store.ts';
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
  vendorInterface.write(TAKE_FIRMWARE);
  deviceEventEmitter.emit('onDfuProgressChanged', { ret: 0, progress: 1 });
}
