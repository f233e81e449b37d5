import type { DeviceRecord } from '#common/records/device.ts';
import { firmwareUpdates } from '../../devices/firmware/firmware-updates.ts';
import { packageFile } from '../../devices/firmware/package-file.ts';
import { runWorker, type Job } from '../../devices/firmware/update-worker.ts';
import { deviceEventEmitter } from '../../events/event-channels.ts';
import type { ConnectedDevice } from '../connections.ts';
import { build1, type Library } from './functions.ts';
import { INPUT_START } from './reports.ts';

/** The update script passes on input reports without their first bytes. */
const forwardInput = (deviceId: string, state: Iterable<number>): void =>
  deviceEventEmitter.emitDevice('recvdata', deviceId, Uint8Array.of(...INPUT_START, ...state));

/**
 * Updates a controller that is connected by cable. A script does so in a thread with its own instance of the library.
 */
export function updateByScript(
  device: ConnectedDevice<Library>,
  { deviceId, deviceName, cover, dfuPackageInfo }: DeviceRecord,
): void {
  const started = { smoothProgress: false, ProductName: deviceName, Cover: cover };
  void firmwareUpdates.start(deviceId, started, async (tell, signal) => {
    const packagePath = await packageFile(dfuPackageInfo!);
    const order = { action: 'startDfu', packagePath, deviceId };
    const job = { script: 'z9proUpdateWorker', library: build1.file, order };
    // During the update, the script's library receives the input as well.
    const act: Job['act'] = (_, { gamepadState }) => gamepadState && forwardInput(deviceId, gamepadState);
    await device.runUpdate(() => runWorker({ ...job, act }, tell, signal));
  });
}
