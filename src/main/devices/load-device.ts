import { createBackoff, sleep } from '#common/times.ts';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { appStore } from '../store/app-store.ts';
import { FailureLog } from '../support/failure-log.ts';
import { log } from '../support/log.ts';
import { deviceModels } from './catalogue/device-models.ts';
import type { DeviceIds } from './catalogue/mode-lookup.ts';
import type { HidDevice } from './hid-port.ts';
import { commanderProxy, getCommanderProxy, SilentController, type DeviceDriver } from './live-drivers.ts';

type DeviceWithPath = DeviceIds & { path: string };

// All these times are in milliseconds.
/** The pause before the first attempt to read a controller. It doubles before each further attempt. */
const FIRST_PAUSE = 100;
const LONGEST_PAUSE = 2000;
/** How long the page shows a controller as loading, before it asks the player to reconnect it. */
const LOADING_TIMEOUT = 3000;
/** How long to wait until a silent controller reports something, before it's read again anyway. */
const LONGEST_WAIT_FOR_REPORT = 30_000;

/** Paths of the controllers that are being flashed over HID. They aren't read meanwhile. */
export const upgradingDevices = new Set<string>();

/**
 * Makes the controller's driver read it over raw HID, and tries again until that succeeds. Call when the controller has
 * connected. Does nothing if no driver serves its model.
 */
export function loadDevice(device: HidDevice): void {
  log.info('loadProfile', device);
  const driver = getCommanderProxy(device);
  if (!driver) return;
  if (upgradingDevices.has(device.path)) {
    // The Chinese text means "loadProfile cancelled, devices that are being upgraded".
    log.info('取消loadProfile, 升级中的设备:', [...upgradingDevices]);
    // The controller is loaded when its update has ended. Until then, its driver only sends it a heartbeat.
    deviceEventEmitter.emitDevice('heartBeat', device.path);
    return;
  }
  void loadWithRetries(device, driver, async () => driver.loadProfile?.(device));
}

/**
 * Calls `read` until it succeeds or the controller disconnects. That can take long, such as while another program uses
 * the controller, so the page only shows it as loading for the first seconds.
 */
export async function loadWithRetries(
  device: DeviceWithPath,
  driver: DeviceDriver,
  read: () => Promise<void>,
): Promise<void> {
  // After a reconnection, the controller has a new driver, and another call of this function reads it.
  const isConnected = (): boolean => commanderProxy.get(device.path) === driver;
  const startTime = performance.now();
  const failures = new FailureLog();
  const pause = createBackoff(FIRST_PAUSE, LONGEST_PAUSE);
  let isShownAsLoading = true;
  showAsLoading(device);
  await pause();
  while (isConnected())
    try {
      return await read();
    } catch (error) {
      if (!isConnected()) return;
      failures.logOnce(String(error), 'loading failed', device.path, error);
      const isTimeOver = performance.now() - startTime > LOADING_TIMEOUT;
      if (isTimeOver && isShownAsLoading) {
        isShownAsLoading = false;
        endLoadingDisplay(device, error);
      }
      // A silent controller may be switched off for hours. When it's switched on, it reports something. So after the
      // first seconds, the next attempt waits for such a report.
      const nextReport = error instanceof SilentController ? error.nextReport : undefined;
      const mayWaitForReport = nextReport && !isShownAsLoading;
      await (mayWaitForReport ? Promise.race([nextReport, sleep(LONGEST_WAIT_FOR_REPORT)]) : pause());
    }
}

/** Makes the page show the controller as loading, until the store gets its record or `endLoadingDisplay` is called. */
function showAsLoading(device: DeviceWithPath): void {
  const { productType = '', AssetsFolder = '' } = deviceModels.getConfig(device);
  appStore.dispatch('addLoadingDevice', { deviceId: device.path, productType, AssetsFolder });
}

/**
 * Stops showing a controller as loading. Call when it can't be read in time. Asks the player to reconnect it, unless it
 * may be switched off.
 */
function endLoadingDisplay(device: DeviceWithPath, error: unknown): void {
  appStore.dispatch('removeLoadingDevice', device.path);
  // A receiver stays connected when its controller is switched off.
  const canBeOff = error instanceof SilentController && deviceModels.getConfig(device).mode === 'Wireless';
  if (!canBeOff) deviceEventEmitter.emit('promptMsg', 'PleaseReconnectDevice');
}
