import type { DeviceRecord } from '#common/records/device.ts';
import { firmwareUpdates } from '../../devices/firmware/firmware-updates.ts';
import { packageFile } from '../../devices/firmware/package-file.ts';
import { runWorker } from '../../devices/firmware/update-worker.ts';
import { build1 } from './functions.ts';

/** By cable, a script brings the firmware, with the same library in a thread of its own. */
export function updateByScript({ deviceId, deviceName, cover, dfuPackageInfo }: DeviceRecord): void {
  const started = { smoothProgress: false, ProductName: deviceName, Cover: cover };
  void firmwareUpdates.start(started, async (tell) => {
    const packagePath = await packageFile(dfuPackageInfo!);
    const order = { action: 'startDfu', packagePath, deviceId };
    await runWorker({ script: 'z9proUpdateWorker', library: build1.file, order }, tell);
  });
}
