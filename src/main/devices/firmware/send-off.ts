import type { DeviceRecord } from '#common/records/device.ts';
import { findDevice } from '#common/store/devices.ts';
import { sleep } from '#common/times.ts';
import { deviceEventEmitter } from '../../events/event-channels.ts';
import { appStore } from '../../store/app-store.ts';
import { log } from '../../support/log.ts';
import { driveKindOf, getDfuPackageByUDiskProductName } from '../catalogue/drive-packages.ts';
import { departures, type Departure } from './departures.ts';
import { deviceUpdates, LONGEST_START } from './device-updates.ts';
import { forgetChosenFile } from './drive-package.ts';
import { awaitDrives, isAnyUnknown } from './drive-updates.ts';
import { firmwareUpdates } from './firmware-updates.ts';
import { checkPackage } from './package-file.ts';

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

const isHere = (deviceId: string): boolean => findDevice(appStore.state.AppModel, deviceId) !== undefined;

/** Says why nothing begins, and ends the page's wait for it. */
export function refuseUpdate(
  deviceId: string,
  prompt = 'UpdateFailed',
  eventName: 'SelectFileToUpdateFailed' | 'SelectFileToUpdateCancelled' = 'SelectFileToUpdateFailed',
): void {
  deviceEventEmitter.emit('promptMsg', prompt);
  deviceEventEmitter.emit('deviceEventForward', { deviceId, eventName, payload: {} });
}

/** Asks again until it has left. */
async function insist(deviceId: string, ask: Way['ask']): Promise<void> {
  for (let waited = 0; waited < LONGEST_START; waited += BEFORE_NEXT_TRY) {
    ask();
    await sleep(BEFORE_NEXT_TRY);
    if (!isHere(deviceId)) return;
  }
  throw new Error('The controller does not leave');
}

/** Sends a controller, or the receiver that it is behind, off to come back as a drive that takes firmware. */
export async function sendOff(record: DeviceRecord, way: Way): Promise<void> {
  let departure: Departure | undefined;
  await firmwareUpdates.once(record.deviceId, async () => (departure = await leave(record, way)));
  if (!departure) return;
  deviceUpdates.left(departure);
  // Who asked on the page is told there.
  if (!way.isManual) await awaitDrives(() => departures.awaited.includes(departure!));
}

/** Nothing if it stays. */
async function leave(
  record: DeviceRecord,
  { isManual, file = '', ask }: Way,
): Promise<Departure | undefined> {
  const { deviceId, device } = record;
  const kind = driveKindOf(device);
  const { productName, versionId } = kind;
  const note = {
    UdiskProductName: productName,
    UDiskVersionId: versionId,
    Type: (device.type as string | number | undefined) ?? '',
    ManualPackagePath: file,
    underWay: [],
  };
  let departure: Departure | undefined;
  try {
    // Nothing is noted before: a drive of the kind may still need what was noted last.
    await checkPackage(getDfuPackageByUDiskProductName(productName, versionId, note));
    if (departures.hasRival(note, await isAnyUnknown())) {
      refuseUpdate(deviceId, 'FinishOtherUpdateFirst', 'SelectFileToUpdateCancelled');
      return undefined;
    }
    departure = departures.begin(record, note);
    firmwareUpdates.expect();
    deviceEventEmitter.emit('onDfuProgressChanged', { ret: 0, progress: 1 });
    await insist(deviceId, ask);
    return departure;
  } catch (error) {
    if (departure) {
      departures.end(departure);
      forgetChosenFile(kind);
    }
    log.error('update not begun', deviceId, error);
    // Whoever asked in a dialog is told there what to try.
    refuseUpdate(deviceId, isManual ? 'UpdateFailed' : 'UpdateFailedAndClickLinkToViewGuide');
    return undefined;
  }
}
