import { growingPause, sleep } from '#common/times.ts';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { appStore } from '../store/app-store.ts';
import { FailureLog } from '../support/failure-log.ts';
import { log } from '../support/log.ts';
import { deviceModels } from './catalogue/device-models.ts';
import type { DeviceIds } from './catalogue/mode-lookup.ts';
import type { HidDevice } from './hid-port.ts';
import { commanderProxy, getCommanderProxy, SilentController, type DeviceDriver } from './live-drivers.ts';

/** In milliseconds. The pauses before the first try and between later ones. They grow up to the longest. */
const FIRST_PAUSE = 100;
const LONGEST_PAUSE = 2000;
/** In milliseconds. For this time, the page shows a controller as loading. Then the player is told that it fails. */
const LOADING_TIMEOUT = 3000;
/** In milliseconds. A controller that should report when it wakes up is still retried after this time. */
const LONGEST_WAIT_FOR_REPORT = 30_000;

/** Paths of the controllers that are being flashed. They are not loaded meanwhile. */
export const upgradingDevices = new Set<string>();

/** Reads a controller that has connected, through its driver. */
export function loadDevice(device: HidDevice): void {
  log.info('loadProfile', device);
  const driver = getCommanderProxy(device);
  if (!driver) return;
  if (!upgradingDevices.has(device.path))
    return void loadWithRetries(device, driver, async () => driver.loadProfile?.(device));
  log.info('取消loadProfile, 升级中的设备:', [...upgradingDevices]);
  deviceEventEmitter.emitDevice('heartBeat', device.path);
}

/** Calls `read` until it succeeds or the controller disconnects. Another program may hold the device for long. */
export async function loadWithRetries(
  device: DeviceIds & { path: string },
  driver: DeviceDriver,
  read: () => Promise<void>,
): Promise<void> {
  const isConnected = (): boolean => commanderProxy.get(device.path) === driver;
  const startTime = performance.now();
  const failures = new FailureLog();
  let isShownAsLoading = true;
  showAsLoading(device);
  const pause = growingPause(FIRST_PAUSE, LONGEST_PAUSE);
  await pause();
  while (isConnected())
    try {
      return await read();
    } catch (error) {
      if (!isConnected()) return;
      failures.tell(String(error), 'loading failed', device.path, error);
      const isSilent = error instanceof SilentController;
      if (isShownAsLoading && performance.now() - startTime > LOADING_TIMEOUT) {
        isShownAsLoading = false;
        appStore.dispatch('removeLoadingDevice', device.path);
        // Behind a receiver, a silent controller is probably switched off.
        const canBeOff = isSilent && deviceModels.getConfig(device).mode === 'Wireless';
        if (!canBeOff) deviceEventEmitter.emit('promptMsg', 'PleaseReconnectDevice');
      }
      const nextReport = isSilent && !isShownAsLoading ? error.nextReport : undefined;
      await (nextReport ? Promise.race([nextReport, sleep(LONGEST_WAIT_FOR_REPORT)]) : pause());
    }
}

function showAsLoading(device: DeviceIds & { path: string }): void {
  const { productType = '', AssetsFolder = '' } = deviceModels.getConfig(device);
  appStore.dispatch('addLoadingDevice', { deviceId: device.path, productType, AssetsFolder });
}
