import { growingPause } from '#common/times.ts';
import { persistNow } from '../../store/persist-state.ts';
import { log } from '../../support/log.ts';
import { listSoundDevices, listUsbDevices, watchUsb, type UsbDeviceInfo } from '../usb-port.ts';
import { Absence } from './absence.ts';
import { DRIVE_LIBRARY, DriveLibrary } from './drive-library.ts';
import { forgetChosenFile, packageForDrive } from './drive-package.ts';
import { firmwareUpdates, type Tell } from './firmware-updates.ts';
import { awaitLibrary, hangingLibraries } from './hanging-libraries.ts';
import { identifyDrive, type IdentifiedDrive } from './identify-drive.ts';
import { listDrives } from './list-drives.ts';
import { packageFile } from './package-file.ts';
import { tellWayOn, updateLedger } from './update-ledger.ts';
import { runWorker } from './update-worker.ts';

/** Every controller and receiver has this one while it takes firmware. So do some headsets, which take none. */
const VENDOR = 19530;
/** The system can take minutes to make a drive of it. All looks together take more than four. */
const MOST_LOOKS = 15;
const [FIRST_PAUSE, LONGEST_PAUSE] = [500, 30_000];
const LONGEST_QUERY = 10_000;

const takesFirmware = ({ vendorId }: UsbDeviceInfo): boolean => vendorId === VENDOR;

let monitoring = new AbortController();
/** While something is there that may still become a drive. */
let looking: AbortController | undefined;
/** Of the controller that is being updated. */
let absence: Absence | undefined;
/** The drive that the library was last heard of, until that has left. */
let latest = '';

/** The library might bring the next one's firmware to the drive that it hangs at. So who became one now would get none. */
export const isStuck = async (drives?: readonly string[]): Promise<boolean> =>
  hangingLibraries.has(DRIVE_LIBRARY) && (drives ?? (await listDrives())).includes(latest);

function arrived(device: UsbDeviceInfo): void {
  if (!takesFirmware(device)) return;
  log.info('udisk detected for certain');
  lookAgain();
}

/** Nothing tells which one it was. */
async function left(device: UsbDeviceInfo): Promise<void> {
  if (!takesFirmware(device)) return;
  updateLedger.drives.clear();
  updateLedger.renew();
  absence?.begin();
  lookAgain();
  // It can be back under its letter before the next look, and even before the system has listed the letters.
  if (latest && (!(await countThere()) || !(await listDrives()).includes(latest))) latest = '';
}

function lookAgain(): void {
  looking?.abort();
  looking = new AbortController();
  void look(looking.signal);
}

/** Until each controller that takes firmware has been found among the drives. */
async function look(signal: AbortSignal): Promise<void> {
  const pause = growingPause(FIRST_PAUSE, LONGEST_PAUSE);
  for (let looks = 1; !(await isAllServed(signal)) && looks < MOST_LOOKS; looks++) await pause();
  if (!signal.aborted) looking = undefined;
}

/** How many there are, as drives or on their way to be one. Headsets count as well. */
const countThere = async (): Promise<number> => (await listUsbDevices()).filter(takesFirmware).length;

/** Whether a controller may be there that has come by itself, and has not said yet what it is. */
export async function isAnyUnknown(): Promise<boolean> {
  if (!looking) return false;
  const headsets = (await listSoundDevices()).filter(takesFirmware);
  return (await countThere()) > headsets.length + updateLedger.knownDrives;
}

/** Serves those that have become drives meanwhile. Also true when a newer look has begun. */
async function isAllServed(signal: AbortSignal): Promise<boolean> {
  const isDone = async (): Promise<boolean> => {
    const present = await countThere();
    // Only now: one can have left while the list was made.
    return signal.aborted || updateLedger.drives.size >= present;
  };
  if (await isDone()) return true;
  await serveInTurn();
  return isDone();
}

const serveInTurn = (): Promise<void> =>
  firmwareUpdates.inTurn(serveDrives).catch((error) => log.error('tryToDoUpgrade error', error));

async function serveDrives(): Promise<void> {
  const drives = await listDrives();
  if (await isStuck(drives)) return;
  hangingLibraries.delete(DRIVE_LIBRARY);
  const library = await DriveLibrary.open();
  // One that keeps the library waiting, such as a card reader with a bad card, comes last. Else no other had its turn.
  drives.sort((one, other) => Number(one === latest) - Number(other === latest));
  for (const drive of drives) {
    if (updateLedger.drives.has(drive) || hangingLibraries.has(DRIVE_LIBRARY)) continue;
    latest = drive;
    try {
      const identified = await awaitLibrary(DRIVE_LIBRARY, identifyDrive(library, drive), LONGEST_QUERY);
      // The window may have closed meanwhile.
      if (identified && !monitoring.signal.aborted) await updateDrive(drive, identified);
    } catch (error) {
      log.error('drive not asked', drive, error);
    }
  }
}

async function updateDrive(drive: string, identified: IdentifiedDrive): Promise<void> {
  const firmware = packageForDrive(identified);
  if (!firmware) {
    log.warn(`UDisk mode device added(${drive}) and skipped`, identified);
    updateLedger.drives.add(drive);
    return tellWayOn();
  }
  if (firmware.ManualPackagePath) {
    // Should it end the program, it must not do so at every start.
    forgetChosenFile(identified);
    persistNow();
  }
  const away = (absence = new Absence(drive));
  updateLedger.beginDrive(identified);
  await firmwareUpdates.run(firmware, async (tell, signal) => {
    const data = { udisk: drive, ufwPath: await packageFile(firmware) };
    const follow: Tell = (status) => {
      if (status.ret >= 0 && status.progress < 100) {
        away.end();
        latest = drive;
      }
      tell(status);
    };
    const job = { script: 'udiskUpgradWoker', library: DRIVE_LIBRARY, data };
    await runWorker(job, follow, AbortSignal.any([signal, away.signal]));
  });
  // One that has left meanwhile may be back already, for its next try.
  if (!away.isOn) updateLedger.drives.add(drive);
  away.end();
  absence = undefined;
}

/** Brings firmware to whatever shows up as a drive that takes it, and so rescues updates that broke off. */
export const driveService = {
  name: 'drives that take firmware',
  async start(): Promise<void> {
    monitoring = new AbortController();
    // Before any controller is read: it may be one of these.
    updateLedger.resume();
    await watchUsb({ arrived, left }, monitoring.signal);
    if (!(await countThere())) return;
    updateLedger.expectDrives();
    lookAgain();
  },
  stop(): void {
    monitoring.abort();
    looking?.abort();
  },
};
