import { deviceEventEmitter } from '../events/event-channels.ts';
import { log } from '../support/log.ts';
import { findMode, findModes, type DeviceIds, type TypeId } from './catalogue/mode-lookup.ts';
import type { DriverName } from './catalogue/types.ts';
import type { HidDevice } from './hid-port.ts';

/** Thrown when a connected controller doesn't answer. One that is connected through a receiver may be switched off. */
export class SilentController extends Error {
  constructor(
    /** Resolves when the controller sends something by itself. If it's undefined, the controller has to be polled. */
    readonly nextReport?: Promise<void>,
  ) {
    super('The controller is silent');
  }
}

/** Serves one connected controller. Some names call a driver "proxy". Requests reach a driver as device events. */
export interface DeviceDriver {
  /** Reads a controller over raw HID and announces it. Rejects if that fails, and can then be called again. */
  loadProfile?(device: HidDevice): Promise<void>;
  /**
   * Reads a controller through the native library and announces it. `device` is its `ConnectedDevice`. Rejects if that
   * fails, and can then be called again.
   */
  bindDevice?(device: unknown): Promise<void>;
  /** Resolves when the controller has received all edits. */
  finish?(): Promise<unknown>;
  /** Releases all resources. On a controller that is still connected, also stops activities, such as vibration. */
  destroy(isDisconnected: boolean): void;
}

/** Creates the driver for a device. Undefined if the driver can't serve it. */
type DriverFactory = (
  vendorId: number,
  productId: number,
  /** The path of the configuration interface, or the native library's device id as text. */
  path: string,
  deviceTypeId?: TypeId,
  deviceTypeThemeId?: TypeId,
) => DeviceDriver | undefined;

const factories = new Map<DriverName, DriverFactory>();

/**
 * Registers the function that creates a driver. The catalogue has the name of each model's driver in the field `Proxy`.
 */
export const registerDriver = (name: DriverName, factory: DriverFactory): void =>
  void factories.set(name, factory);

/** Creates a V6's driver. Devices whose USB ids aren't in the catalogue get it, too. */
export const createDefaultProxy: DriverFactory = (vendorId, productId, path) =>
  factories.get('V6')?.(vendorId, productId, path);

/**
 * The function that creates this device's driver ("proxy"). Undefined if its model has no driver, or if several models
 * have the device's USB ids and it's unclear which one it is.
 */
export function getDeviceProxy(device: DeviceIds): DriverFactory | undefined {
  const isInCatalogue = findModes(device).length > 0;
  if (!isInCatalogue) return createDefaultProxy;
  const driverName = findMode(device)?.entry.Proxy;
  return driverName && factories.get(driverName);
}

/** The drivers of all connected controllers, by the controllers' paths. */
export const commanderProxy = new Map<string, DeviceDriver>();

/**
 * The device's driver ("proxy"), which is created at the first call and stays the same until the device disconnects.
 * Undefined if no driver serves the model.
 */
export function getCommanderProxy(device: DeviceIds & { path: string }): DeviceDriver | undefined {
  const { vendorId, productId, path, deviceTypeId, deviceTypeThemeId } = device;
  const existingDriver = commanderProxy.get(path);
  if (existingDriver) return existingDriver;
  const createDriver = getDeviceProxy(device);
  const driver = createDriver?.(vendorId, productId, path, deviceTypeId, deviceTypeThemeId);
  if (!driver) {
    log.warn('no driver for this model, device ignored: ', { vendorId, productId, path, deviceTypeId });
    return undefined;
  }
  commanderProxy.set(path, driver);
  return driver;
}

/** Resolves when every controller has received its edits, or can't receive them any more. */
export function finishDrivers(): Promise<unknown> {
  const drivers = [...commanderProxy.values()];
  return Promise.allSettled(drivers.map((driver) => driver.finish?.()));
}

/**
 * Ends a controller's driver. On a controller that is still connected, this also stops activities, such as vibration.
 */
function endDriver(path: string, { isDisconnected }: { isDisconnected: boolean }): void {
  const driver = commanderProxy.get(path);
  commanderProxy.delete(path);
  try {
    driver?.destroy(isDisconnected);
  } catch (error) {
    // The error is only logged, as the caller must still end the other drivers, which may have motors to stop.
    log.error('driver not ended', path, error);
  }
}

deviceEventEmitter.on('disconnected', (path) => endDriver(path, { isDisconnected: true }));
// Emitted when the window closes. All controllers are still connected.
deviceEventEmitter.on('destroy', () => {
  for (const path of [...commanderProxy.keys()]) endDriver(path, { isDisconnected: false });
});
