import type { DeviceRecord } from '#common/records/device.ts';
import type { DriveNeeds } from '#common/store/state.ts';
import { sleep } from '#common/times.ts';
import { deviceEventEmitter } from '../../events/event-channels.ts';
import { log } from '../../support/log.ts';
import { driveKindOf, getDfuPackageByUDiskProductName } from '../catalogue/drive-packages.ts';
import { forgetChosenFile } from './drive-package.ts';
import { hasUnidentifiedDevice, isLibraryStuck } from './drive-service.ts';
import { finishEdits } from './firmware-updates.ts';
import { checkPackage } from './package-file.ts';
import { updateLedger } from './update-ledger.ts';
import { isRequested, type Update } from './update-steps.ts';

interface RestartOptions {
  /** True if the player has requested the update in a dialog, which then shows its progress. */
  isInDialog: boolean;
  /** A firmware file that the player has chosen, in place of the model's own package. */
  file?: string | undefined;
  /** Tells the controller to restart as a drive. Called repeatedly until the controller disconnects. */
  sendCommand(): unknown;
}

/** The pause until a controller is checked again, or told to restart again. In milliseconds. */
const RETRY_INTERVAL = 500;

/**
 * Makes a controller restart as a drive, which `driveService` then flashes. If the controller is connected through a
 * receiver, the receiver restarts. Does nothing unless `updateLedger` has a requested update for the device.
 */
export async function restartAsDrive(
  record: DeviceRecord,
  { isInDialog, file = '', sendCommand }: RestartOptions,
): Promise<void> {
  const { deviceId, device } = record;
  const update = updateLedger.findRequested(deviceId);
  if (!update) return;
  const driveKind = driveKindOf(device);
  const needs = {
    UdiskProductName: driveKind.productName,
    UDiskVersionId: driveKind.versionId,
    Type: (device.type as string | number | undefined) ?? '',
    ManualPackagePath: file,
  };
  try {
    const mayRestart = await prepareRestart(update, record, needs, isInDialog);
    if (!mayRestart) return;
    deviceEventEmitter.emit('onDfuProgressChanged', { ret: 0, progress: 1 });
    await finishEdits(deviceId);
    // A busy controller ignores the command, so it's repeated until the controller disconnects or the update times out.
    while (update.stage === 'restarting') {
      sendCommand();
      await sleep(RETRY_INTERVAL);
    }
    // The controller hasn't restarted. If it does so later, it gets the program's own package.
    if (update.stage === 'stuck') forgetChosenFile(driveKind);
  } catch (error) {
    log.error('update not begun', deviceId, error);
    // An update from a dialog needs no link to the guide, as the dialog tells the player what can help.
    const prompt = isInDialog ? 'UpdateFailed' : 'UpdateFailedAndClickLinkToViewGuide';
    if (isRequested(update)) updateLedger.refuse(deviceId, prompt);
  }
}

/**
 * Reserves the next drive of this controller's kind for its package, as a drive doesn't tell which controller it was.
 * While another controller may still need that drive, or the library hangs, an update from a dialog is cancelled, and
 * any other one waits. Resolves to false if the update has ended. Rejects if the package is missing or damaged.
 */
async function prepareRestart(
  update: Update,
  record: DeviceRecord,
  needs: DriveNeeds,
  isInDialog: boolean,
): Promise<boolean> {
  // The package is checked first: if it's damaged, the old note must stay, as another drive may still need it.
  await checkPackage(getDfuPackageByUDiskProductName(needs.UdiskProductName, needs.UDiskVersionId, needs));
  const tryToClaimDrive = async (): Promise<boolean> => {
    if (await isLibraryStuck()) return false;
    return updateLedger.claimNextDrive(update, record, needs, await hasUnidentifiedDevice());
  };
  if (await tryToClaimDrive()) return true;
  if (!isRequested(update)) return false;
  if (isInDialog) {
    updateLedger.cancel(record.deviceId, 'FinishOtherUpdateFirst');
    return false;
  }
  // The player has already confirmed this update, so it isn't cancelled, but waits.
  deviceEventEmitter.emit('promptMsg', 'FinishOtherUpdateFirst');
  while (isRequested(update)) {
    await sleep(RETRY_INTERVAL);
    if (await tryToClaimDrive()) return true;
  }
  return false;
}
