import { resolve } from 'node:path';
import type { PayloadOf, UpgradeStatus } from '#common/messages.ts';
import { findDevice } from '#common/store/devices.ts';
import { sleep } from '#common/times.ts';
import { withoutKey } from '../devices/catalogue/package-variants.ts';
import { firmwareUpdates, type ReportStatus } from '../devices/firmware/firmware-updates.ts';
import { hangingLibraries } from '../devices/firmware/hanging-libraries.ts';
import { checkPackage, packageFile } from '../devices/firmware/package-file.ts';
import { updateLedger } from '../devices/firmware/update-ledger.ts';
import { runWorker } from '../devices/firmware/update-worker.ts';
import { appStore } from '../store/app-store.ts';
import { log } from '../support/log.ts';
import { deviceCommander } from './device-commander.ts';

const LIBRARY = 'JL_upgradeUtility_x86';
/** How long a controller takes to enter its upgrade mode, in milliseconds. */
const UPGRADE_MODE_DELAY = 600;

/** The refusals after which a second try can succeed, each with the package to send then. */
const retryPackages = new Map([
  // The controller was made with other keys.
  [-3, withoutKey],
  // The controller has started in its special mode and takes the same package now.
  [-4, (file: string) => file],
]);

/** Has a worker send the package to a controller in upgrade mode. Tries again after each kind of refusal, but once. */
async function sendPackage(
  deviceId: string,
  ufwPath: string,
  reportStatus: ReportStatus,
  signal: AbortSignal,
  retries = retryPackages,
): Promise<void> {
  let refusal: UpgradeStatus['ret'] = 0;
  const job = {
    script: 'upgradWoker',
    library: LIBRARY,
    data: { deviceId, ufwPath },
    act: (action: string) => void (action === 'upgradDevice' && deviceCommander.upgradDevice(deviceId)),
  };
  const receiveStatus: ReportStatus = (status) => {
    if (retries.has(status.ret)) refusal = status.ret;
    else if (!refusal) reportStatus(status);
  };
  await runWorker(job, receiveStatus, signal);
  const packageForRetry = retries.get(refusal);
  if (!packageForRetry) return;
  log.warn('firmware refused, second try', deviceId, refusal);
  const remainingRetries = new Map([...retries].filter(([ret]) => ret !== refusal));
  const file = await packageFile({ Path: packageForRetry(ufwPath) });
  await sendPackage(deviceId, file, reportStatus, signal, remainingRetries);
}

/** Updates a controller through its configuration interface, with the package that the request names. */
export async function updateOverHid(
  path: string,
  request: PayloadOf<'FirmwareUpdateRequest'>,
): Promise<void> {
  if (!updateLedger.request(path, false)) return;
  const { fwPath, dotNotFormatUfwPath: isChosenByUser } = request;
  const device = findDevice(appStore.state.AppModel, path);
  const started = { smoothProgress: false, ProductName: device?.deviceName, Cover: device?.cover };
  await firmwareUpdates.start(path, started, async (reportStatus, signal) => {
    if (!isChosenByUser) await checkPackage({ Path: fwPath });
    const file = await packageFile({ Path: isChosenByUser ? resolve(fwPath) : fwPath });
    // In upgrade mode, the controller would wait in vain for the firmware.
    if (hangingLibraries.has(LIBRARY)) throw new Error(`${LIBRARY} hangs`);
    await deviceCommander.upgradDevice(path);
    await sleep(UPGRADE_MODE_DELAY);
    await sendPackage(path, file, reportStatus, signal).finally(() => deviceCommander.releaseDevice(path));
  });
}
