import type { DeviceRecord } from '#common/records/device.ts';
import { firmwareUpdates } from '../../devices/firmware/firmware-updates.ts';
import { packageFile } from '../../devices/firmware/package-file.ts';
import { runWorker } from '../../devices/firmware/update-worker.ts';
import { deviceEventEmitter } from '../../events/event-channels.ts';
import { build1 } from './functions.ts';
import { INPUT } from './reports.ts';

/** The script leaves out how a report begins. */
const tellInput = (deviceId: string, state: Iterable<number>): void =>
  deviceEventEmitter.emitDevice('recvdata', deviceId, Uint8Array.of(...INPUT, ...state));

/** By cable, a script brings the firmware, with the same library in a thread of its own. */
export function updateByScript({ deviceId, deviceName, cover, dfuPackageInfo }: DeviceRecord): void {
  const started = { smoothProgress: false, ProductName: deviceName, Cover: cover };
  void firmwareUpdates.start(started, async (tell) => {
    const packagePath = await packageFile(dfuPackageInfo!);
    const order = { action: 'startDfu', packagePath, deviceId };
    const job = { script: 'z9proUpdateWorker', library: build1.file, order };
    // Meanwhile its library hears the input, too.
    await runWorker(
      { ...job, act: (_, { gamepadState }) => gamepadState && tellInput(deviceId, gamepadState) },
      tell,
    );
  });
}
