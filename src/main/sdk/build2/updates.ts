import { readFile } from 'node:fs/promises';
import type { FirmwarePackage } from '#common/records/device.ts';
import { firmwareUpdates, type ReportStatus } from '../../devices/firmware/firmware-updates.ts';
import { verifiedPackagePath } from '../../devices/firmware/package-file.ts';
import { restartAsDrive } from '../../devices/firmware/restart-as-drive.ts';
import { updateLedger } from '../../devices/firmware/update-ledger.ts';
import type { ConnectedDevice, NativeDevice } from '../connections.ts';
import type { UpdateRequest } from '../native-model.ts';
import { nativeUpdates } from './detection.ts';
import type { Library } from './stored-records.ts';

/** The report that makes the controller, or its receiver, restart as a drive that takes firmware. */
const RESTART_AS_DRIVE = [0, 242, 0, 4, 246];

export function updateAsDrive({ deviceRecord, vendorInterface, ...request }: UpdateRequest<Library>): void {
  if (!vendorInterface.isOpen) return updateLedger.refuse(deviceRecord.deviceId, 'UpdateFailed');
  void restartAsDrive(deviceRecord, {
    ...request,
    sendCommand: () => vendorInterface.write(RESTART_AS_DRIVE),
  });
}

/** Stands for the controller itself, as the library could also update other parts. */
const CONTROLLER = 1;
/** The duration of an update that the page shows, in seconds. */
const ESTIMATED_DURATION = 30;

/**
 * Sends firmware to a controller. Resolves when the update has succeeded, failed or been given up. Don't call this with
 * an aborted signal.
 */
function sendFirmware(
  { library, handle }: NativeDevice<Library>,
  firmware: Uint8Array,
  reportStatus: ReportStatus,
  signal: AbortSignal,
): Promise<void> {
  return new Promise<void>((resolve) => {
    const end = (): void => {
      nativeUpdates.off('progress', onProgress);
      resolve();
    };
    const onProgress = (progress: number, status: number): void => {
      const hasFailed = status < 0;
      // The library has more kinds of success than the pages, which only know 0 and 1.
      reportStatus({ ret: Math.min(status, 1), progress });
      if (hasFailed || progress >= 100) end();
    };
    const onStart = (status: number): void => {
      // After a successful start, the library reports the progress, and with it the end.
      if (status < 0) onProgress(0, status);
    };
    signal.addEventListener('abort', end);
    nativeUpdates.on('progress', onProgress);
    // The last two arguments could limit the update to some product ids.
    const start = library.UpdateFirmware(handle, CONTROLLER, firmware, firmware.length, null, 0);
    // If the library can't be called, nothing is reported. The update then counts as failed.
    start.then(onStart, end);
  });
}

/** Updates a controller that gets its firmware through the library, and doesn't restart as a drive. */
export function updateThroughLibrary(
  device: ConnectedDevice<Library>,
  deviceId: string,
  firmware: FirmwarePackage,
): void {
  const notice = { EstimatedDuration: ESTIMATED_DURATION, ...firmware };
  void firmwareUpdates.start(deviceId, notice, async (reportStatus, signal) => {
    const firmwareBytes = await readFile(await verifiedPackagePath(firmware));
    await device.runUpdate(async (library) => {
      // Any call would do: it only returns when the library is no longer busy.
      await library.GetDeviceInfo(device.handle);
      const wasGivenUpMeanwhile = signal.aborted;
      if (wasGivenUpMeanwhile) return;
      await sendFirmware({ library, handle: device.handle }, firmwareBytes, reportStatus, signal);
    });
  });
}
