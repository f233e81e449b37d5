import type { FirmwarePackage } from '#common/records/device.ts';
import { createBackoff } from '#common/times.ts';
import { persistNow } from '../../store/persist-state.ts';
import { log } from '../../support/log.ts';
import { listSoundDevices, listUsbDevices, watchUsb, type UsbDeviceInfo } from '../usb-port.ts';
import { DRIVE_LIBRARY, DriveLibrary } from './drive-library.ts';
import { forgetChosenFile, packageForDrive } from './drive-package.ts';
import { DriveWatch } from './drive-watch.ts';
import { firmwareUpdates, isFinalStatus, type ReportStatus } from './firmware-updates.ts';
import { awaitLibrary, hangingLibraries } from './hanging-libraries.ts';
import { identifyDrive, type IdentifiedDrive } from './identify-drive.ts';
import { listDrives } from './list-drives.ts';
import { verifiedPackagePath } from './package-file.ts';
import { showFailureGuide, updateLedger } from './update-ledger.ts';
import { runUpdateScript } from './update-worker.ts';

/**
 * The USB vendor id that all controllers and receivers have while they take firmware: as a drive, or shortly before
 * they become one. Some headsets have this id, too.
 */
const FIRMWARE_VENDOR = 19530;
/**
 * How often a search looks for new drives. Windows can take minutes to give a new device its drive letter. With the
 * pauses, a search can last more than four minutes.
 */
const MAX_TRIES = 15;
// These times are in milliseconds.
/** The pause after the first try to find drives, and the longest one after later tries. */
const [FIRST_PAUSE, LONGEST_PAUSE] = [500, 30_000];
/** How long the native library can take to identify a drive, before it counts as hanging. */
const IDENTIFY_TIMEOUT = 10_000;
/** The file name of the script that flashes drives, which is misspelt. */
const UPDATE_SCRIPT = 'udiskUpgradWoker';

const mayTakeFirmware = ({ vendorId }: UsbDeviceInfo): boolean => vendorId === FIRMWARE_VENDOR;

/** Ends the watch for USB devices. Aborted when the window closes. */
let monitoring = new AbortController();
/** Ends the search for new drives. Undefined while there is no search. */
let search: AbortController | undefined;
/** Watches whether the drive that is being flashed stays connected. Undefined while no drive is being flashed. */
let driveWatch: DriveWatch | undefined;
/**
 * The letter of the drive that the native library used last. If the library hangs, it hangs at this drive. Empty once
 * the drive has disconnected.
 */
let lastUsedDrive = '';
/** The letters of drives at which the native library has hung, such as those of a card reader. The latest comes last. */
let slowDrives: readonly string[] = [];

/**
 * True while the native library hangs at a drive that is still connected. If another drive were flashed now, the
 * library could write that firmware to the drive at which it hangs. So until the player has unplugged that drive,
 * nothing may be flashed, and no controller may restart as a drive. `connectedLetters` are the letters of all removable
 * drives. Without them, this function lists the drives itself.
 */
export async function isLibraryStuck(connectedLetters?: readonly string[]): Promise<boolean> {
  if (!hangingLibraries.has(DRIVE_LIBRARY)) return false;
  const letters = connectedLetters ?? (await listDrives());
  return letters.includes(lastUsedDrive);
}

function onConnect(device: UsbDeviceInfo): void {
  if (!mayTakeFirmware(device)) return;
  log.info('udisk detected for certain');
  restartSearch();
}

/** Called for every USB device that disconnects. Windows doesn't tell whether it was a drive, or which one. */
async function onDisconnect(device: UsbDeviceInfo): Promise<void> {
  if (!mayTakeFirmware(device)) return;
  // The next drive can get the letter of the one that has disconnected. So all drives are identified again, and those
  // whose update has failed get another try.
  updateLedger.handledDrives.clear();
  // The device may be restarting as a drive, so the updates that wait for one get their full time again.
  updateLedger.restartTimeouts();
  // If the drive that is being flashed has disconnected, its update fails unless it reconnects in time.
  driveWatch?.awaitReturn();
  restartSearch();
  await clearLastUsedDriveIfGone();
}

/**
 * Clears `lastUsedDrive` if that drive has disconnected. Call at once when a device has disconnected: later, the drive
 * can be back under the same letter.
 */
async function clearLastUsedDriveIfGone(): Promise<void> {
  if (!lastUsedDrive) return;
  // The drive can even be back before Windows has listed the letters, so the USB devices are counted first.
  const isAnyConnected = (await countFirmwareDevices()) > 0;
  const isStillConnected = isAnyConnected && (await listDrives()).includes(lastUsedDrive);
  if (!isStillConnected) lastUsedDrive = '';
}

/** Starts a new search for drives. Call when a USB device has connected or disconnected. */
function restartSearch(): void {
  search?.abort();
  search = new AbortController();
  void searchDrives(search.signal);
}

/** Looks for new drives again and again, and flashes them. */
async function searchDrives(signal: AbortSignal): Promise<void> {
  const pause = createBackoff(FIRST_PAUSE, LONGEST_PAUSE);
  for (let tries = 0; tries < MAX_TRIES; tries++) {
    if (tries > 0) await pause();
    if (await isSearchOver(signal)) break;
    await firmwareUpdates.inTurn(flashDrives).catch((error) => log.error('tryToDoUpgrade error', error));
    if (await isSearchOver(signal)) break;
  }
  // If this search was aborted, `search` may already be the next one.
  if (!signal.aborted) search = undefined;
}

/** Counts the connected devices that may take firmware. Some headsets count, too, as they have the same vendor id. */
async function countFirmwareDevices(): Promise<number> {
  const devices = await listUsbDevices();
  return devices.filter(mayTakeFirmware).length;
}

/**
 * True while the search for drives goes on, and a device is connected that may be a drive, but isn't identified yet.
 * Headsets don't count, and neither do controllers that this program has told to become drives.
 */
export async function hasUnidentifiedDevice(): Promise<boolean> {
  if (!search) return false;
  const soundDevices = await listSoundDevices();
  const headsetCount = soundDevices.filter(mayTakeFirmware).length;
  const deviceCount = await countFirmwareDevices();
  return deviceCount > headsetCount + updateLedger.knownDriveCount;
}

/**
 * True if each USB device that may take firmware has a drive that was flashed or skipped, or if the signal is aborted.
 */
async function isSearchOver(signal: AbortSignal): Promise<boolean> {
  const deviceCount = await countFirmwareDevices();
  // The drives are counted last: one can have disconnected while the devices were being listed.
  return signal.aborted || updateLedger.handledDrives.size >= deviceCount;
}

/** Identifies all removable drives that weren't handled yet, and flashes those that are controllers or receivers. */
async function flashDrives(): Promise<void> {
  const letters = await listDrives();
  if (await isLibraryStuck(letters)) return;
  // If the library hung at a drive, that drive has disconnected, so the library can be used again.
  hangingLibraries.delete(DRIVE_LIBRARY);
  const library = await DriveLibrary.open();
  for (const letter of moveSlowToEnd(letters)) {
    if (updateLedger.handledDrives.has(letter)) continue;
    lastUsedDrive = letter;
    try {
      const drive = await awaitLibrary(DRIVE_LIBRARY, identifyDrive(library, letter), IDENTIFY_TIMEOUT);
      const hasWindowClosed = monitoring.signal.aborted;
      if (drive && !hasWindowClosed) await flashDrive(letter, drive);
    } catch (error) {
      log.error('drive not identified or flashed', letter, error);
    }
    // While the library hangs, no further drive can be used, and `lastUsedDrive` has to stay the one at which it hangs.
    if (hangingLibraries.has(DRIVE_LIBRARY)) {
      slowDrives = [...slowDrives.filter((slowDrive) => slowDrive !== letter), letter];
      return;
    }
  }
}

/**
 * Moves the drives at which the library has hung to the end of the list, as it may hang there again. They take turns, in
 * case one of them is a controller.
 */
const moveSlowToEnd = (letters: readonly string[]): string[] =>
  // The index of all other drives is -1, so they come first.
  letters.toSorted((a, b) => slowDrives.indexOf(a) - slowDrives.indexOf(b));

/** Flashes a drive with the package for its controller. Unless the drive disconnects, it then counts as handled. */
async function flashDrive(letter: string, drive: IdentifiedDrive): Promise<void> {
  const firmware = packageForDrive(drive);
  if (!firmware) {
    log.warn(`UDisk mode device added(${letter}) and skipped`, drive);
    updateLedger.handledDrives.add(letter);
    showFailureGuide();
    return;
  }
  if (firmware.ManualPackagePath) {
    // `firmware` keeps the path of the file that the player has chosen. Only the note on it is removed: if flashing the
    // file crashes the program, the next start must not flash it again.
    forgetChosenFile(drive);
    persistNow();
  }
  const watch = new DriveWatch(letter);
  // From here on, `onDisconnect` tells the watch when the drive may have disconnected.
  driveWatch = watch;
  updateLedger.startUpdatesOfKind(drive);
  await firmwareUpdates.run(firmware, (report, signal) =>
    writePackage(letter, firmware, watch, report, signal),
  );
  // If the drive has disconnected, the next one with its letter has to be flashed, even if it's the same drive.
  if (!watch.mayBeGone) updateLedger.handledDrives.add(letter);
  watch.stopAwaitingReturn();
  driveWatch = undefined;
}

/** Writes a firmware package to a drive. Ends early if the signal is aborted, or if the drive disconnects for good. */
async function writePackage(
  letter: string,
  firmware: FirmwarePackage,
  watch: DriveWatch,
  report: ReportStatus,
  signal: AbortSignal,
): Promise<void> {
  const data = { udisk: letter, ufwPath: await verifiedPackagePath(firmware) };
  const job = { script: UPDATE_SCRIPT, library: DRIVE_LIBRARY, data };
  const noteProgressAndReport: ReportStatus = (status) => {
    if (!isFinalStatus(status)) {
      // A drive may restart while it's being flashed. When it makes progress again, it's back.
      watch.stopAwaitingReturn();
      // `onDisconnect` may have cleared this letter while the drive was restarting.
      lastUsedDrive = letter;
    }
    report(status);
  };
  await runUpdateScript(job, noteProgressAndReport, AbortSignal.any([signal, watch.signal]));
}

/** Flashes every controller and receiver that connects as a drive, be it for a new update or an interrupted one. */
export const driveService = {
  name: 'drives that take firmware',
  async start(): Promise<void> {
    monitoring = new AbortController();
    // This call must come before the first `await`: the services start side by side, and the ledger has to know of
    // interrupted updates before another service has read their controllers.
    updateLedger.resume();
    await watchUsb({ onConnect, onDisconnect }, monitoring.signal);
    const mayHaveDrives = (await countFirmwareDevices()) > 0;
    if (!mayHaveDrives) return;
    // The connected drives can be the controllers whose updates were interrupted.
    updateLedger.expectDrives();
    restartSearch();
  },
  stop(): void {
    monitoring.abort();
    search?.abort();
  },
};
