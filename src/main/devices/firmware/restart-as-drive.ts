import type { DeviceRecord } from '#common/records/device.ts';
import { sleep } from '#common/times.ts';
import { deviceEventEmitter } from '../../events/event-channels.ts';
import { log } from '../../support/log.ts';
import { driveKindOf, getDfuPackageByUDiskProductName } from '../catalogue/drive-packages.ts';
import { forgetChosenFile } from './drive-package.ts';
import { isAnyUnidentified, isLibraryStuck } from './drive-service.ts';
import { finishEdits } from './firmware-updates.ts';
import { checkPackage } from './package-file.ts';
import { updateLedger } from './update-ledger.ts';
import { isRequested } from './update-steps.ts';

interface RestartOptions {
  /** The update was requested in a dialog, which shows its progress. */
  isManual: boolean;
  /** A firmware file that the player has picked, in place of the model's own package. */
  file?: string | undefined;
  /** Sends the controller the command to restart as a drive. Is repeated until the controller disconnects. */
  sendCommand(): unknown;
}

/** In milliseconds. A busy controller ignores the command. */
const RETRY_INTERVAL = 500;

/**
 * Has a controller, or the receiver that it is connected through, restart as a drive that takes firmware. If a drive
 * could get the wrong package by that, a manual update is refused, and any other one waits. The update must have been
 * requested in `updateLedger`.
 */
export async function restartAsDrive(
  record: DeviceRecord,
  { isManual, file = '', sendCommand }: RestartOptions,
): Promise<void> {
  const { deviceId, device } = record;
  const update = updateLedger.findRequested(deviceId);
  if (!update) return;
  const kind = driveKindOf(device);
  const { productName, versionId } = kind;
  const needs = {
    UdiskProductName: productName,
    UDiskVersionId: versionId,
    Type: (device.type as string | number | undefined) ?? '',
    ManualPackagePath: file,
  };
  try {
    // Checked first, so that a failure keeps the note that another drive of this kind may need.
    await checkPackage(getDfuPackageByUDiskProductName(productName, versionId, needs));
    const mayRestart = async (): Promise<boolean> =>
      !(await isLibraryStuck()) &&
      updateLedger.prepareRestart(update, record, needs, await isAnyUnidentified());
    for (let tries = 0; !(await mayRestart()); tries++) {
      if (!isRequested(update)) return;
      if (isManual) return updateLedger.refuse(deviceId, 'FinishOtherUpdateFirst', true);
      // The player has already confirmed this update, so it waits instead of being refused.
      if (!tries) deviceEventEmitter.emit('promptMsg', 'FinishOtherUpdateFirst');
      await sleep(RETRY_INTERVAL);
    }
    deviceEventEmitter.emit('onDfuProgressChanged', { ret: 0, progress: 1 });
    await finishEdits(deviceId);
    while (update.stage === 'restarting') {
      sendCommand();
      await sleep(RETRY_INTERVAL);
    }
    if (update.stage === 'stuck') forgetChosenFile(kind);
  } catch (error) {
    log.error('update not begun', deviceId, error);
    // A dialog that requested the update tells the player itself what to try.
    const failure = isManual ? 'UpdateFailed' : 'UpdateFailedAndClickLinkToViewGuide';
    if (isRequested(update)) updateLedger.refuse(deviceId, failure);
  }
}
