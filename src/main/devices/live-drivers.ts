import { deviceEventEmitter } from '../events/event-channels.ts';
import { log } from '../support/log.ts';
import { findMode, modesOf, type DeviceIds, type TypeId } from './catalogue/mode-lookup.ts';
import type { DriverName } from './catalogue/types.ts';
import type { HidDevice } from './hid-port.ts';

/** The device is connected, but doesn't answer. With a receiver, its controller may be switched off. */
export class SilentController extends Error {
  /**
   * `nextReport` resolves when the controller sends something by itself. Without it, the controller has to be polled.
   */
  constructor(readonly nextReport?: Promise<void>) {
    super('The controller is silent');
  }
}

/** Serves one connected controller. Names with "proxy" mean the same. A driver gets its requests as device events. */
export interface DeviceDriver {
  /** Reads a controller over raw HID and announces it. Rejects if that fails, and can then be called again. */
  loadProfile?(device: HidDevice): Promise<void>;
  /** Does the same for a controller of the native library. `device` is its `ArrivedDevice`. */
  bindDevice?(device: unknown): Promise<void>;
  /** Resolves when the controller has received all edits. */
  finish?(): Promise<unknown>;
  /** Releases all resources. Unless `isGone`, also ends what was started on the controller, such as vibration. */
  destroy(isGone: boolean): void;
}

type DriverFactory = (
  vendorId: number,
  productId: number,
  /** The path of the configuration interface, or the native library's device id as text. */
  path: string,
  deviceTypeId?: TypeId,
  deviceTypeThemeId?: TypeId,
) => DeviceDriver | undefined;

const factories = new Map<DriverName, DriverFactory>();

export const registerDriver = (name: DriverName, factory: DriverFactory): void =>
  void factories.set(name, factory);

/** For devices whose USB ids aren't in the catalogue. */
export const createDefaultProxy: DriverFactory = (vendorId, productId, path) =>
  factories.get('V6')?.(vendorId, productId, path);

export function getDeviceProxy(device: DeviceIds): DriverFactory | undefined {
  if (!modesOf(device).length) return createDefaultProxy;
  const name = findMode(device)?.entry.Proxy;
  return name && factories.get(name);
}

/** The drivers of all connected controllers, by their paths. */
export const commanderProxy = new Map<string, DeviceDriver>();

/** The device's driver, which is created if needed. Undefined if there is none for the model. */
export function getCommanderProxy(device: DeviceIds & { path: string }): DeviceDriver | undefined {
  const { vendorId, productId, path, deviceTypeId, deviceTypeThemeId } = device;
  const existing = commanderProxy.get(path);
  if (existing) return existing;
  const driver = getDeviceProxy(device)?.(vendorId, productId, path, deviceTypeId, deviceTypeThemeId);
  if (driver) commanderProxy.set(path, driver);
  else log.warn('no driver for this model, device ignored: ', { vendorId, productId, path, deviceTypeId });
  return driver;
}

/** Resolves when all controllers have received their edits. */
export const finishDrivers = (): Promise<unknown> =>
  Promise.allSettled([...commanderProxy.values()].map((driver) => driver.finish?.()));

function endDriver(path: string, isGone: boolean): void {
  const driver = commanderProxy.get(path);
  commanderProxy.delete(path);
  try {
    driver?.destroy(isGone);
  } catch (error) {
    // The other drivers must still be ended, as they may have motors to stop.
    log.error('driver not ended', path, error);
  }
}

deviceEventEmitter.on('disconnected', (path) => endDriver(path, true));
deviceEventEmitter.on('destroy', () => [...commanderProxy.keys()].forEach((path) => endDriver(path, false)));
