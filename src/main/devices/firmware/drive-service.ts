import { growingPause } from '#common/times.ts';
import { persistNow } from '../../store/persist-state.ts';
import { log } from '../../support/log.ts';
import { listSoundDevices, listUsbDevices, watchUsb, type UsbDeviceInfo } from '../usb-port.ts';
import { Absence } from './absence.ts';
import { DRIVE_LIBRARY, DriveLibrary } from './drive-library.ts';
import { forgetChosenFile, packageForDrive } from './drive-package.ts';
import { firmwareUpdates, type ReportStatus } from './firmware-updates.ts';
import { awaitLibrary, hangingLibraries } from './hanging-libraries.ts';
import { identifyDrive, type IdentifiedDrive } from './identify-drive.ts';
import { listDrives } from './list-drives.ts';
import { packageFile } from './package-file.ts';
import { showFailureGuide, updateLedger } from './update-ledger.ts';
import { runWorker } from './update-worker.ts';

/** The USB vendor id of all controllers and receivers that take firmware, and of some headsets that don't. */
const LOADER_VENDOR = 19530;
/**
 * The system can take minutes to give a new USB device its drive letter. With their growing pauses, all searches
 * together last more than four minutes.
 */
const MAX_SEARCHES = 15;
/** In milliseconds. */
const [FIRST_PAUSE, LONGEST_PAUSE] = [500, 30_000];
const IDENTIFY_TIMEOUT = 10_000;

const hasLoaderVendor = ({ vendorId }: UsbDeviceInfo): boolean => vendorId === LOADER_VENDOR;

let monitoring = new AbortController();
/** Defined while the search for new drives goes on. Aborting it ends the search. */
let search: AbortController | undefined;
/** Watches whether the controller that is being flashed stays connected. */
let absence: Absence | undefined;
/** Letter of the drive that the library dealt with last. Empty once that drive has disconnected. */
let lastDrive = '';

/**
 * True while the library hangs at a drive that is still connected. The library might write the next controller's
 * firmware to that drive, so no other drive can be flashed, and no controller should become one.
 */
export const isLibraryStuck = async (drives?: readonly string[]): Promise<boolean> =>
  hangingLibraries.has(DRIVE_LIBRARY) && (drives ?? (await listDrives())).includes(lastDrive);

function arrived(device: UsbDeviceInfo): void {
  if (!hasLoaderVendor(device)) return;
  log.info('udisk detected for certain');
  restartSearch();
}

/** The USB device doesn't tell which drive it was, so all drives are looked at again. */
async function left(device: UsbDeviceInfo): Promise<void> {
  if (!hasLoaderVendor(device)) return;
  updateLedger.handledDrives.clear();
  updateLedger.restartTimeouts();
  absence?.begin();
  restartSearch();
  // The drive can be back under its letter before the next search, and even before the system has listed the letters.
  if (lastDrive && (!(await countLoaderDevices()) || !(await listDrives()).includes(lastDrive)))
    lastDrive = '';
}

function restartSearch(): void {
  search?.abort();
  search = new AbortController();
  void searchDrives(search.signal);
}

/** Searches until there is a handled drive for each USB device that takes firmware. */
async function searchDrives(signal: AbortSignal): Promise<void> {
  const pause = growingPause(FIRST_PAUSE, LONGEST_PAUSE);
  for (let searches = 1; !(await handleNewDrives(signal)) && searches < MAX_SEARCHES; searches++)
    await pause();
  if (!signal.aborted) search = undefined;
}

/** Counts the controllers and receivers that are drives, or about to become one. Includes some headsets. */
const countLoaderDevices = async (): Promise<number> =>
  (await listUsbDevices()).filter(hasLoaderVendor).length;

/**
 * True if a controller may be connected that came by itself to be flashed, and has not been identified as a drive yet.
 */
export async function isAnyUnidentified(): Promise<boolean> {
  if (!search) return false;
  const headsets = (await listSoundDevices()).filter(hasLoaderVendor);
  return (await countLoaderDevices()) > headsets.length + updateLedger.knownDriveCount;
}

/** Flashes all new drives. Returns true if none is left to wait for, or if a newer search has replaced this one. */
async function handleNewDrives(signal: AbortSignal): Promise<boolean> {
  const isComplete = async (): Promise<boolean> => {
    const deviceCount = await countLoaderDevices();
    // Read after the count: a drive can have disconnected while the devices were being listed.
    return signal.aborted || updateLedger.handledDrives.size >= deviceCount;
  };
  if (await isComplete()) return true;
  await firmwareUpdates.inTurn(flashDrives).catch((error) => log.error('tryToDoUpgrade error', error));
  return isComplete();
}

/** Identifies all drives that have not been handled, and flashes those that are controllers. */
async function flashDrives(): Promise<void> {
  const drives = await listDrives();
  if (await isLibraryStuck(drives)) return;
  hangingLibraries.delete(DRIVE_LIBRARY);
  const library = await DriveLibrary.open();
  // The library can hang at a drive, such as a card reader with a bad card. That one comes last, so that the others
  // get their turn.
  drives.sort((drive, otherDrive) => Number(drive === lastDrive) - Number(otherDrive === lastDrive));
  for (const drive of drives) {
    if (updateLedger.handledDrives.has(drive) || hangingLibraries.has(DRIVE_LIBRARY)) continue;
    lastDrive = drive;
    try {
      const identified = await awaitLibrary(DRIVE_LIBRARY, identifyDrive(library, drive), IDENTIFY_TIMEOUT);
      // The window may have closed meanwhile.
      if (identified && !monitoring.signal.aborted) await flashDrive(drive, identified);
    } catch (error) {
      log.error('drive not asked', drive, error);
    }
  }
}

async function flashDrive(drive: string, identified: IdentifiedDrive): Promise<void> {
  const firmware = packageForDrive(identified);
  if (!firmware) {
    log.warn(`UDisk mode device added(${drive}) and skipped`, identified);
    updateLedger.handledDrives.add(drive);
    return showFailureGuide();
  }
  if (firmware.ManualPackagePath) {
    // Forgotten on disk before it is used: a file that crashes the program must not do so again at every start.
    forgetChosenFile(identified);
    persistNow();
  }
  const ownAbsence = (absence = new Absence(drive));
  updateLedger.startDrive(identified);
  await firmwareUpdates.run(firmware, async (report, signal) => {
    const data = { udisk: drive, ufwPath: await packageFile(firmware) };
    const reportFromDrive: ReportStatus = (status) => {
      if (status.ret >= 0 && status.progress < 100) {
        ownAbsence.end();
        lastDrive = drive;
      }
      report(status);
    };
    const job = { script: 'udiskUpgradWoker', library: DRIVE_LIBRARY, data };
    await runWorker(job, reportFromDrive, AbortSignal.any([signal, ownAbsence.signal]));
  });
  // A drive that has disconnected meanwhile may already be back for another try, so it doesn't count as handled.
  if (!ownAbsence.isOn) updateLedger.handledDrives.add(drive);
  ownAbsence.end();
  absence = undefined;
}

/**
 * Flashes every controller and receiver that shows up as a drive: because `restartAsDrive` made it restart, or since
 * an earlier update was interrupted.
 */
export const driveService = {
  name: 'drives that take firmware',
  async start(): Promise<void> {
    monitoring = new AbortController();
    // Before any controller is read, as that can be one of the interrupted ones.
    updateLedger.resume();
    await watchUsb({ arrived, left }, monitoring.signal);
    if (!(await countLoaderDevices())) return;
    updateLedger.expectDrives();
    restartSearch();
  },
  stop(): void {
    monitoring.abort();
    search?.abort();
  },
};
