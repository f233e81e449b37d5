import { sleep } from '#common/times.ts';
import { deviceEventEmitter } from '../../events/event-channels.ts';
import { log } from '../../support/log.ts';
import { listUsbDevices, watchUsb, type UsbDeviceInfo } from '../usb-port.ts';
import { Absence } from './absence.ts';
import { departures } from './departures.ts';
import { DRIVE_LIBRARY, DriveLibrary } from './drive-library.ts';
import { forgetChosenFile, packageForDrive } from './drive-package.ts';
import { firmwareUpdates, type Tell } from './firmware-updates.ts';
import { identifyDrive, type IdentifiedDrive } from './identify-drive.ts';
import { listDrives } from './list-drives.ts';
import { packageFile } from './package-file.ts';
import { runWorker } from './update-worker.ts';

/** Every controller and receiver has this one while it takes firmware. */
const VENDOR = 19530;
/** The system can take seconds to make a drive of it. */
const FIRST_PAUSE = 500;
const PAUSE_GROWTH = 1.5;
const LAST_PAUSE = 5000;
/** With the last pause between them. The user is told before that no drive has come. */
const LATE_LOOKS = 24;

const takesFirmware = ({ vendorId }: UsbDeviceInfo): boolean => vendorId === VENDOR;

let monitoring = new AbortController();
let looking = new AbortController();
/** Drives that have had their turn and are still there. */
const served = new Set<string>();
/** Of the controller that is being updated. */
let absence: Absence | undefined;

function arrived(device: UsbDeviceInfo): void {
  if (!takesFirmware(device)) return;
  log.info('udisk detected for certain, device:', device.deviceName);
  lookAgain();
}

/** Nothing tells which one it was. */
function left(device: UsbDeviceInfo): void {
  if (!takesFirmware(device)) return;
  served.clear();
  departures.left();
  absence?.begin();
  lookAgain();
}

function lookAgain(): void {
  looking.abort();
  looking = new AbortController();
  void look(looking.signal);
}

/** Until each controller that takes firmware has been found among the drives. */
async function look(signal: AbortSignal): Promise<void> {
  for (let pause = FIRST_PAUSE; pause < LAST_PAUSE; pause *= PAUSE_GROWTH) {
    if (await isAllServed(signal)) return;
    if (departures.areAny) firmwareUpdates.expect();
    await sleep(pause);
  }
  if (!signal.aborted) tellWayOn();
  for (let looks = 0; looks < LATE_LOOKS && !(await isAllServed(signal)); looks++) await sleep(LAST_PAUSE);
}

/** Serves those that have become drives meanwhile. Also true when a newer look has begun. */
async function isAllServed(signal: AbortSignal): Promise<boolean> {
  const isDone = async (): Promise<boolean> => {
    const present = (await listUsbDevices()).filter(takesFirmware);
    // Only now: one can have left while the list was made.
    return signal.aborted || served.size >= present.length;
  };
  if (await isDone()) return true;
  await firmwareUpdates.inTurn(serveDrives).catch((error) => log.error('tryToDoUpgrade error', error));
  return isDone();
}

/** A controller is there that takes firmware, or should be, and gets none. */
export const tellWayOn = (): void =>
  deviceEventEmitter.emit('promptMsg', 'UpdateFailedAndClickLinkToViewGuide');

async function serveDrives(): Promise<void> {
  const library = await DriveLibrary.open();
  for (const drive of await listDrives()) {
    if (served.has(drive)) continue;
    try {
      const identified = await identifyDrive(library, drive);
      if (identified) await updateDrive(drive, identified);
    } catch (error) {
      log.error('drive not asked', drive, error);
    }
  }
}

async function updateDrive(drive: string, identified: IdentifiedDrive): Promise<void> {
  departures.arrived(identified);
  const firmware = packageForDrive(identified);
  if (!firmware) {
    log.warn(`UDisk mode device added(${drive}) and skipped`, identified);
    served.add(drive);
    return tellWayOn();
  }
  const away = (absence = new Absence(drive));
  const isDone = await firmwareUpdates.run(firmware, async (tell) => {
    const data = { udisk: drive, ufwPath: await packageFile(firmware) };
    const follow: Tell = (status) => {
      if (status.ret >= 0 && status.progress < 100) away.end();
      tell(status);
    };
    await runWorker({ script: 'udiskUpgradWoker', library: DRIVE_LIBRARY, data }, follow, away.signal);
  });
  if (isDone) departures.finished(identified);
  if (firmware.ManualPackagePath) forgetChosenFile(identified);
  // One that has left meanwhile may be back already, for its next try.
  if (!away.isOn) served.add(drive);
  away.end();
  absence = undefined;
}

/** Whether a controller is there that takes firmware, as a drive or on its way to be one. */
export const isAnyThere = async (): Promise<boolean> => (await listUsbDevices()).some(takesFirmware);

/** Brings firmware to whatever shows up as a drive that takes it, and so rescues updates that broke off. */
export const driveUpdates = {
  name: 'drives that take firmware',
  async start(): Promise<void> {
    monitoring = new AbortController();
    await watchUsb({ arrived, left }, monitoring.signal);
    if (await isAnyThere()) lookAgain();
  },
  stop(): void {
    monitoring.abort();
    looking.abort();
  },
};
