import type { DeviceRecord } from '#common/records/device.ts';
import { firmwareUpdates } from '../../devices/firmware/firmware-updates.ts';
import { packageFile } from '../../devices/firmware/package-file.ts';
import { runWorker, type Job } from '../../devices/firmware/update-worker.ts';
import { deviceEventEmitter } from '../../events/event-channels.ts';
import type { ArrivedDevice } from '../arrivals.ts';
import { build1, type Library } from './functions.ts';
import { INPUT } from './reports.ts';

/** The script leaves out how a report begins. */
const tellInput = (deviceId: string, state: Iterable<number>): void =>
  deviceEventEmitter.emitDevice('recvdata', deviceId, Uint8Array.of(...INPUT, ...state));

/** By cable, a script brings the firmware, with the same library in a thread of its own. */
export function updateByScript(
  { alone }: ArrivedDevice<Library>,
  { deviceId, deviceName, cover, dfuPackageInfo }: DeviceRecord,
): void {
  const started = { smoothProgress: false, ProductName: deviceName, Cover: cover };
  void firmwareUpdates.start(deviceId, started, async (tell, signal) => {
    const packagePath = await packageFile(dfuPackageInfo!);
    const order = { action: 'startDfu', packagePath, deviceId };
    const job = { script: 'z9proUpdateWorker', library: build1.file, order };
    // Meanwhile its library hears the input, too.
    const act: Job['act'] = (_, { gamepadState }) => gamepadState && tellInput(deviceId, gamepadState);
    await alone(() => runWorker({ ...job, act }, tell, signal));
  });
}
