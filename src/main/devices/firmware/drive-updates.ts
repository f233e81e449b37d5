import { sleep } from '#common/times.ts';
import { deviceEventEmitter } from '../../events/event-channels.ts';
import { log } from '../../support/log.ts';
import { listUsbDevices, watchUsb, type UsbDeviceInfo } from '../usb-port.ts';
import { Absence } from './absence.ts';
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

function left(device: UsbDeviceInfo): void {
  if (!takesFirmware(device)) return;
  served.clear();
  absence?.begin();
}

function lookAgain(): void {
  looking.abort();
  looking = new AbortController();
  void look(looking.signal);
}

/** Until each controller that takes firmware has been found among the drives. */
async function look(signal: AbortSignal): Promise<void> {
  for (let pause = FIRST_PAUSE; pause < LAST_PAUSE && !signal.aborted; pause *= PAUSE_GROWTH) {
    await firmwareUpdates.inTurn(serveDrives).catch((error) => log.error('tryToDoUpgrade error', error));
    if (served.size >= (await listUsbDevices()).filter(takesFirmware).length) return;
    await sleep(pause);
  }
  if (!signal.aborted) tellWayOn();
}

/** A controller is there that takes firmware, and the program has none for it. */
const tellWayOn = (): void => deviceEventEmitter.emit('promptMsg', 'UpdateFailedAndClickLinkToViewGuide');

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
  const firmware = packageForDrive(identified);
  if (!firmware) {
    log.warn(`UDisk mode device added(${drive}) and skipped`, identified);
    served.add(drive);
    return tellWayOn();
  }
  const away = (absence = new Absence(drive));
  await firmwareUpdates.run(firmware, async (tell) => {
    const data = { udisk: drive, ufwPath: await packageFile(firmware) };
    const follow: Tell = (status) => {
      if (status.ret >= 0 && status.progress < 100) away.end();
      tell(status);
    };
    await runWorker({ script: 'udiskUpgradWoker', library: DRIVE_LIBRARY, data }, follow, away.signal);
  });
  if (firmware.ManualPackagePath) forgetChosenFile();
  // One that has left meanwhile may be back already, for its next try.
  if (!away.isOn) served.add(drive);
  away.end();
  absence = undefined;
}

/** Brings firmware to whatever shows up as a drive that takes it, and so rescues updates that broke off. */
export const driveUpdates = {
  name: 'drives that take firmware',
  async start(): Promise<void> {
    monitoring = new AbortController();
    await watchUsb({ arrived, left }, monitoring.signal);
    if ((await listUsbDevices()).some(takesFirmware)) lookAgain();
  },
  stop(): void {
    monitoring.abort();
    looking.abort();
  },
};
