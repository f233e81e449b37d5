import { resolve } from 'node:path';
import type { PayloadOf, UpgradeStatus } from '#common/messages.ts';
import { findDevice } from '#common/store/devices.ts';
import { sleep } from '#common/times.ts';
import { noKeyVariantOf } from '../devices/catalogue/package-variants.ts';
import { firmwareUpdates, type ReportStatus } from '../devices/firmware/firmware-updates.ts';
import { hangingLibraries } from '../devices/firmware/hanging-libraries.ts';
import { checkPackage, verifiedPackagePath } from '../devices/firmware/package-file.ts';
import { updateLedger } from '../devices/firmware/update-ledger.ts';
import { runUpdateScript } from '../devices/firmware/update-worker.ts';
import { appStore } from '../store/app-store.ts';
import { log } from '../support/log.ts';
import { deviceCommander } from './device-commander.ts';

/** The native library that sends firmware to controllers in upgrade mode. */
const UPGRADE_LIBRARY = 'JL_upgradeUtility_x86';
/** How long a controller takes to enter its upgrade mode, in milliseconds. */
const UPGRADE_MODE_DELAY = 600;

/**
 * Errors of an update after which a second try can succeed. Each has a function that returns the path of the package
 * for that try.
 */
const retryPackages = new Map<UpgradeStatus['ret'], (refusedPath: string) => string>([
  // The package doesn't fit the controller's hardware. Its variant for controllers of the key type `No_Key` may fit.
  [-3, noKeyVariantOf],
  [-4, (refusedPath) => refusedPath],
]);

/**
 * Sends a firmware package to a controller in upgrade mode. If the controller refuses it with an error in
 * `remainingRetries`, there is another try, but only one for each of these errors.
 */
async function sendPackage(
  deviceId: string,
  packagePath: string,
  reportStatus: ReportStatus,
  signal: AbortSignal,
  remainingRetries = retryPackages,
): Promise<void> {
  let refusal: UpgradeStatus['ret'] | undefined;
  const job = {
    script: 'upgradWoker',
    library: UPGRADE_LIBRARY,
    data: { deviceId, ufwPath: packagePath },
    /**
     * Called when the update script wants the program to do something, such as to put the controller into upgrade mode
     * again.
     */
    onAction(action: string): void {
      if (action !== 'upgradDevice') return;
      deviceCommander
        .upgradDevice(deviceId)
        .catch((error) => log.error('upgrade mode not entered', deviceId, error));
    },
  };
  const receiveStatus: ReportStatus = (status) => {
    if (remainingRetries.has(status.ret)) refusal = status.ret;
    else if (refusal === undefined) reportStatus(status);
  };
  await runUpdateScript(job, receiveStatus, signal);
  if (refusal === undefined) return;
  log.warn('firmware refused, second try', deviceId, refusal);
  const pathForRetry = remainingRetries.get(refusal)!(packagePath);
  const verifiedPath = await verifiedPackagePath({ Path: pathForRetry });
  const furtherRetries = new Map(remainingRetries);
  furtherRetries.delete(refusal);
  await sendPackage(deviceId, verifiedPath, reportStatus, signal, furtherRetries);
}

/**
 * Resolves to the path of the requested package. Rejects if the package is missing or damaged, but doesn't check the
 * content of a file that the player has chosen.
 */
async function packagePathFor({
  fwPath,
  dotNotFormatUfwPath: isChosenFile,
}: PayloadOf<'FirmwareUpdateRequest'>): Promise<string> {
  // The functions below take an absolute path for that of a chosen file.
  const firmware = { Path: isChosenFile ? resolve(fwPath) : fwPath };
  // A package can have two variants. `sendPackage` may need either, so both have to be intact.
  await checkPackage(firmware);
  return verifiedPackagePath(firmware);
}

/** Flashes a controller without restarting it as a drive. Does nothing if the controller is being updated already. */
export async function updateOverHid(
  path: string,
  request: PayloadOf<'FirmwareUpdateRequest'>,
): Promise<void> {
  const newUpdate = updateLedger.request(path, { isInDialog: false });
  const isBeingUpdated = newUpdate === undefined;
  if (isBeingUpdated) return;
  const device = findDevice(appStore.state.AppModel, path);
  // With `smoothProgress: false`, the page shows the reported progress, and doesn't estimate it.
  const notice = { smoothProgress: false, ProductName: device?.deviceName, Cover: device?.cover };
  await firmwareUpdates.start(path, notice, async (reportStatus, signal) => {
    // The package is checked first, as a controller in upgrade mode is unusable until it gets its firmware.
    const packagePath = await packagePathFor(request);
    // The library may still hang in the update of another controller, and could write this firmware to that one.
    if (hangingLibraries.has(UPGRADE_LIBRARY)) throw new Error(`${UPGRADE_LIBRARY} hangs`);
    await deviceCommander.upgradDevice(path);
    try {
      await sleep(UPGRADE_MODE_DELAY);
      await sendPackage(path, packagePath, reportStatus, signal);
    } finally {
      deviceCommander.releaseDevice(path);
    }
  });
}
