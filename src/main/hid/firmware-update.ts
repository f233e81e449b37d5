import { resolve } from 'node:path';
import type { PayloadOf, UpgradeStatus } from '#common/messages.ts';
import { findDevice } from '#common/store/devices.ts';
import { sleep } from '#common/times.ts';
import { withoutKey } from '../devices/catalogue/package-variants.ts';
import { firmwareUpdates, type Tell } from '../devices/firmware/firmware-updates.ts';
import { hangingLibraries } from '../devices/firmware/hanging-libraries.ts';
import { checkPackage, packageFile } from '../devices/firmware/package-file.ts';
import { updateLedger } from '../devices/firmware/update-ledger.ts';
import { runWorker } from '../devices/firmware/update-worker.ts';
import { appStore } from '../store/app-store.ts';
import { log } from '../support/log.ts';
import { deviceCommander } from './device-commander.ts';

const LIBRARY = 'JL_upgradeUtility_x86';
/** So long a controller takes to get ready. */
const BEFORE_WORKER = 600;

/** What a controller may answer once, and the file that it takes then. */
const secondTries = new Map([
  // Made with other keys.
  [-3, withoutKey],
  // Started in its special mode.
  [-4, (file: string) => file],
]);

async function bring(
  deviceId: string,
  ufwPath: string,
  tell: Tell,
  signal: AbortSignal,
  tries = secondTries,
): Promise<void> {
  let refusal: UpgradeStatus['ret'] = 0;
  const job = {
    script: 'upgradWoker',
    library: LIBRARY,
    data: { deviceId, ufwPath },
    act: (action: string) => void (action === 'upgradDevice' && deviceCommander.upgradDevice(deviceId)),
  };
  const follow: Tell = (status) => {
    if (tries.has(status.ret)) refusal = status.ret;
    else if (!refusal) tell(status);
  };
  await runWorker(job, follow, signal);
  const changeFile = tries.get(refusal);
  if (!changeFile) return;
  log.warn('firmware refused, second try', deviceId, refusal);
  const rest = new Map([...tries].filter(([ret]) => ret !== refusal));
  await bring(deviceId, await packageFile({ Path: changeFile(ufwPath) }), tell, signal, rest);
}

/** Brings a controller the firmware that the request names, through the interface that it is set up by. */
export async function updateOverHid(
  path: string,
  request: PayloadOf<'FirmwareUpdateRequest'>,
): Promise<void> {
  if (!updateLedger.ask(path, false)) return;
  const { fwPath, dotNotFormatUfwPath: isChosen } = request;
  const device = findDevice(appStore.state.AppModel, path);
  const started = { smoothProgress: false, ProductName: device?.deviceName, Cover: device?.cover };
  await firmwareUpdates.start(path, started, async (tell, signal) => {
    if (!isChosen) await checkPackage({ Path: fwPath });
    const file = await packageFile({ Path: isChosen ? resolve(fwPath) : fwPath });
    // The controller would wait for firmware that nobody can bring.
    if (hangingLibraries.has(LIBRARY)) throw new Error(`${LIBRARY} hangs`);
    await deviceCommander.upgradDevice(path);
    await sleep(BEFORE_WORKER);
    await bring(path, file, tell, signal).finally(() => deviceCommander.releaseDevice(path));
  });
}
