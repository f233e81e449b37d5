import { growingPause, sleep } from '#common/times.ts';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { appStore } from '../store/app-store.ts';
import { FailureLog } from '../support/failure-log.ts';
import { log } from '../support/log.ts';
import { deviceModels } from './catalogue/device-models.ts';
import type { DeviceIds } from './catalogue/mode-lookup.ts';
import type { HidDevice } from './hid-port.ts';
import { commanderProxy, getCommanderProxy, SilentController, type DeviceDriver } from './live-drivers.ts';

/** Before the first try, and before others. In milliseconds. */
const FIRST_PAUSE = 100;
const LONGEST_PAUSE = 2000;
/** So long the pages wait for a controller before the user is told. */
const PATIENCE = 3000;
/** One that should speak as soon as it wakes is asked all the same after so long. */
const LONGEST_REST = 30_000;

/** Paths of the controllers that are taking new firmware; they are not loaded meanwhile. */
export const upgradingDevices = new Set<string>();

export function loadDevice(device: HidDevice): void {
  log.info('loadProfile', device);
  const driver = getCommanderProxy(device);
  if (!driver) return;
  if (!upgradingDevices.has(device.path))
    return void load(device, driver, async () => driver.loadProfile?.(device));
  log.info('取消loadProfile, 升级中的设备:', [...upgradingDevices]);
  deviceEventEmitter.emitDevice('heartBeat', device.path);
}

/** Another program may hold the controller, so this goes on until it is read or unplugged. */
export async function load(
  device: DeviceIds & { path: string },
  driver: DeviceDriver,
  read: () => Promise<void>,
): Promise<void> {
  const isThere = (): boolean => commanderProxy.get(device.path) === driver;
  const begin = performance.now();
  const failures = new FailureLog();
  let isAwaited = true;
  tellLoading(device);
  const pause = growingPause(FIRST_PAUSE, LONGEST_PAUSE);
  await pause();
  while (isThere())
    try {
      return await read();
    } catch (error) {
      if (!isThere()) return;
      failures.tell(String(error), 'loading failed', device.path, error);
      const silent = error instanceof SilentController && error;
      if (isAwaited && performance.now() - begin > PATIENCE) {
        isAwaited = false;
        appStore.dispatch('removeLoadingDevice', device.path);
        const canBeOff = silent && deviceModels.getConfig(device).mode === 'Wireless';
        if (!canBeOff) deviceEventEmitter.emit('promptMsg', 'PleaseReconnectDevice');
      }
      const nextWord = silent && !isAwaited && silent.nextWord;
      await (nextWord ? Promise.race([nextWord, sleep(LONGEST_REST)]) : pause());
    }
}

function tellLoading(device: DeviceIds & { path: string }): void {
  const { productType = '', AssetsFolder = '' } = deviceModels.getConfig(device);
  appStore.dispatch('addLoadingDevice', { deviceId: device.path, productType, AssetsFolder });
}
