import { readFile } from 'node:fs/promises';
import type { FirmwarePackage } from '#common/records/device.ts';
import { firmwareUpdates } from '../../devices/firmware/firmware-updates.ts';
import { packageFile } from '../../devices/firmware/package-file.ts';
import { sendOff } from '../../devices/firmware/send-off.ts';
import { updateLedger } from '../../devices/firmware/update-ledger.ts';
import type { ArrivedDevice } from '../arrivals.ts';
import type { UpdateWish } from '../native-model.ts';
import { nativeFirmware } from './arrivals.ts';
import type { Library } from './places.ts';

/** The controller, or the dongle that it is behind, comes back as a drive. */
const TAKE_FIRMWARE = [0, 242, 0, 4, 246];

export function becomeDrive({ record, vendorInterface, ...wish }: UpdateWish<Library>): void {
  if (!vendorInterface.isOpen) return updateLedger.refuse(record.deviceId, 'UpdateFailed');
  void sendOff(record, { ...wish, ask: () => vendorInterface.write(TAKE_FIRMWARE) });
}

/** By the library's count, the part of a controller that is updated. */
const PART = 1;
const DURATION = 30;

/** Without becoming a drive: the library brings the firmware, and tells how it goes on. */
export function updateByLibrary(
  { handle, alone }: ArrivedDevice<Library>,
  deviceId: string,
  firmware: FirmwarePackage,
): void {
  void firmwareUpdates.start(deviceId, { EstimatedDuration: DURATION, ...firmware }, async (tell, signal) => {
    const file = await readFile(await packageFile(firmware));
    await alone(async (library) => {
      // One that hangs would carry the update out when nobody expects it any more.
      await library.GetDeviceInfo(handle);
      if (signal.aborted) return;
      await new Promise<void>((end) => {
        const follow = (progress: number, status: number): void => {
          tell({ ret: Math.min(status, 1), progress });
          if (status < 0 || progress >= 100) end();
        };
        signal.addEventListener('abort', () => end());
        nativeFirmware.on('progress', follow);
        library.UpdateFirmware(handle, PART, file, file.length, null, 0).then(
          (status) => status < 0 && follow(0, status),
          () => end(),
        );
      });
      nativeFirmware.removeAllListeners('progress');
    });
  });
}
