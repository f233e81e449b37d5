import type { DeviceRecord } from '#common/records/device.ts';
import { firmwareUpdates } from '../../devices/firmware/firmware-updates.ts';
import { verifiedPackagePath } from '../../devices/firmware/package-file.ts';
import { runUpdateScript, type Job } from '../../devices/firmware/update-worker.ts';
import { deviceEventEmitter } from '../../events/event-channels.ts';
import type { ConnectedDevice } from '../connections.ts';
import { build1, type Library } from './functions.ts';
import { INPUT_START } from './reports.ts';

/** Passes an input report from the update script to the driver. The script leaves out the first bytes of reports. */
function forwardInput(deviceId: string, gamepadState: Iterable<number>): void {
  const report = Uint8Array.of(...INPUT_START, ...gamepadState);
  deviceEventEmitter.emitDevice('recvdata', deviceId, report);
}

/**
 * Updates a controller with the script that comes with the native library. The script runs in a thread of its own, and
 * loads the library there once more.
 */
export function updateByScript(
  device: ConnectedDevice<Library>,
  { deviceId, deviceName, cover, dfuPackageInfo }: DeviceRecord,
): void {
  const notice = { smoothProgress: false, ProductName: deviceName, Cover: cover };
  void firmwareUpdates.start(deviceId, notice, async (reportStatus, signal) => {
    // Pages only offer an update if there is a package.
    const packagePath = await verifiedPackagePath(dfuPackageInfo!);
    const job: Job = {
      script: 'z9proUpdateWorker',
      library: build1.file,
      order: { action: 'startDfu', packagePath, deviceId },
      // The library in the script's thread also receives the controller's input.
      onAction(_action, { gamepadState }) {
        if (gamepadState) forwardInput(deviceId, gamepadState);
      },
    };
    // Until the script has ended, the driver makes no calls through its own copy of the library.
    await device.runUpdate(() => runUpdateScript(job, reportStatus, signal));
  });
}
