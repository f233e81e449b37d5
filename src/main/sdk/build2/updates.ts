import { readFile } from 'node:fs/promises';
import type { FirmwarePackage } from '#common/records/device.ts';
import { firmwareUpdates } from '../../devices/firmware/firmware-updates.ts';
import { packageFile } from '../../devices/firmware/package-file.ts';
import { restartAsDrive } from '../../devices/firmware/restart-as-drive.ts';
import { updateLedger } from '../../devices/firmware/update-ledger.ts';
import type { ConnectedDevice } from '../connections.ts';
import type { UpdateRequest } from '../native-model.ts';
import { nativeUpdates } from './detection.ts';
import type { Library } from './stored-records.ts';

/** The report that makes the controller, or its receiver, restart as a drive that takes firmware. */
const RESTART_AS_DRIVE = [0, 242, 0, 4, 246];

export function updateAsDrive({ record, vendorInterface, ...request }: UpdateRequest<Library>): void {
  if (!vendorInterface.isOpen) return updateLedger.refuse(record.deviceId, 'UpdateFailed');
  void restartAsDrive(record, { ...request, sendCommand: () => vendorInterface.write(RESTART_AS_DRIVE) });
}

/** The library's number for the part of a controller that is updated. */
const PART = 1;
/** In seconds. */
const ESTIMATED_DURATION = 30;

/** Updates a controller that doesn't restart as a drive: the library sends the firmware, and reports its progress. */
export function updateByLibrary(
  device: ConnectedDevice<Library>,
  deviceId: string,
  firmware: FirmwarePackage,
): void {
  const started = { EstimatedDuration: ESTIMATED_DURATION, ...firmware };
  void firmwareUpdates.start(deviceId, started, async (tell, signal) => {
    const file = await readFile(await packageFile(firmware));
    await device.runUpdate(async (library) => {
      // Waits until the library responds. If it hung, it would carry out the update long after that was given up.
      await library.GetDeviceInfo(device.handle);
      if (signal.aborted) return;
      await new Promise<void>((end) => {
        const onProgress = (progress: number, status: number): void => {
          tell({ ret: Math.min(status, 1), progress });
          if (status < 0 || progress >= 100) end();
        };
        signal.addEventListener('abort', () => end());
        nativeUpdates.on('progress', onProgress);
        library.UpdateFirmware(device.handle, PART, file, file.length, null, 0).then(
          (status) => status < 0 && onProgress(0, status),
          () => end(),
        );
      });
      nativeUpdates.removeAllListeners('progress');
    });
  });
}
