import type { DeviceRecord } from '#common/records/device.ts';
import { sleep } from '#common/times.ts';
import { deviceEventEmitter } from '../../events/event-channels.ts';
import { log } from '../../support/log.ts';
import { driveKindOf, getDfuPackageByUDiskProductName } from '../catalogue/drive-packages.ts';
import { forgetChosenFile } from './drive-package.ts';
import { isAnyUnknown, isStuck } from './drive-service.ts';
import { finishEdits } from './firmware-updates.ts';
import { checkPackage } from './package-file.ts';
import { updateLedger } from './update-ledger.ts';
import { isAsked } from './update-steps.ts';

interface Way {
  /** The page shows the update where the player asked for it. */
  isManual: boolean;
  /** One that the player has picked, in place of the model's own. */
  file?: string | undefined;
  /** Asks the controller to become a drive. It may come twice. */
  ask(): unknown;
}

/** In milliseconds. A controller that is busy doesn't listen. */
const BEFORE_NEXT_TRY = 500;

/** Sends a controller, or the receiver that it is behind, off to come back as a drive that takes firmware. */
export async function sendOff(record: DeviceRecord, { isManual, file = '', ask }: Way): Promise<void> {
  const { deviceId, device } = record;
  const update = updateLedger.asked(deviceId);
  if (!update) return;
  const kind = driveKindOf(device);
  const { productName, versionId } = kind;
  const note = {
    UdiskProductName: productName,
    UDiskVersionId: versionId,
    Type: (device.type as string | number | undefined) ?? '',
    ManualPackagePath: file,
  };
  try {
    // Nothing is noted before: a drive of the kind may still need what was noted last.
    await checkPackage(getDfuPackageByUDiskProductName(productName, versionId, note));
    const leaves = async (): Promise<boolean> =>
      !(await isStuck()) && updateLedger.letLeave(update, record, note, await isAnyUnknown());
    for (let tries = 0; !(await leaves()); tries++) {
      if (!isAsked(update)) return;
      if (isManual) return updateLedger.refuse(deviceId, 'FinishOtherUpdateFirst', true);
      // The player has confirmed it, and is not asked again.
      if (!tries) deviceEventEmitter.emit('promptMsg', 'FinishOtherUpdateFirst');
      await sleep(BEFORE_NEXT_TRY);
    }
    deviceEventEmitter.emit('onDfuProgressChanged', { ret: 0, progress: 1 });
    await finishEdits(deviceId);
    while (update.stage === 'leaving') {
      ask();
      await sleep(BEFORE_NEXT_TRY);
    }
    if (update.stage === 'stuck') forgetChosenFile(kind);
  } catch (error) {
    log.error('update not begun', deviceId, error);
    // Whoever asked in a dialog is told there what to try.
    const failure = isManual ? 'UpdateFailed' : 'UpdateFailedAndClickLinkToViewGuide';
    if (isAsked(update)) updateLedger.refuse(deviceId, failure);
  }
}
