import { deviceEventEmitter } from '../events/event-channels.ts';
import { log } from '../support/log.ts';
import { findMode, modesOf, type DeviceIds, type TypeId } from './catalogue/mode-lookup.ts';
import type { DriverName } from './catalogue/types.ts';
import type { HidDevice } from './hid-port.ts';

/** The way there is open, and nobody answers: behind its receiver, a controller may be off. */
export class SilentController extends Error {
  /** Who speaks unasked as soon as it wakes need not be asked again and again. */
  constructor(readonly nextWord?: Promise<void>) {
    super('The controller is silent');
  }
}

/** Serves one connected controller; "proxy" in a name means the same. Requests reach it as events under its device's id. */
export interface DeviceDriver {
  /** Reads a raw-HID controller and announces it. Rejects when that fails; it can then be called again. */
  loadProfile?(device: HidDevice): Promise<void>;
  /** The same for a controller of the native library, with what it is known by there. */
  bindDevice?(device: unknown): Promise<void>;
  /** Resolves when the controller has all that was set. */
  finish?(): Promise<unknown>;
  /** Ends everything that the driver holds or waits for, and in a controller that is still there what was begun. */
  destroy(isGone: boolean): void;
}

type DriverFactory = (
  vendorId: number,
  productId: number,
  /** Of the configuration interface, or the native library's id as text. */
  path: string,
  deviceTypeId?: TypeId,
  deviceTypeThemeId?: TypeId,
) => DeviceDriver | undefined;

const factories = new Map<DriverName, DriverFactory>();

export const registerDriver = (name: DriverName, factory: DriverFactory): void =>
  void factories.set(name, factory);

/** Serves what the catalogue doesn't name at all. */
export const createDefaultProxy: DriverFactory = (vendorId, productId, path) =>
  factories.get('V6')?.(vendorId, productId, path);

export function getDeviceProxy(device: DeviceIds): DriverFactory | undefined {
  if (!modesOf(device).length) return createDefaultProxy;
  const name = findMode(device)?.entry.Proxy;
  return name && factories.get(name);
}

/** The drivers of all connected controllers, by their paths. */
export const commanderProxy = new Map<string, DeviceDriver>();

/** Nothing when the model has no driver yet. */
export function getCommanderProxy(device: DeviceIds & { path: string }): DeviceDriver | undefined {
  const { vendorId, productId, path, deviceTypeId, deviceTypeThemeId } = device;
  const live = commanderProxy.get(path);
  if (live) return live;
  const driver = getDeviceProxy(device)?.(vendorId, productId, path, deviceTypeId, deviceTypeThemeId);
  if (driver) commanderProxy.set(path, driver);
  else log.warn('no driver for this model, device ignored: ', { vendorId, productId, path, deviceTypeId });
  return driver;
}

/** Resolves when all controllers have what was set. */
export const finishDrivers = (): Promise<unknown> =>
  Promise.allSettled([...commanderProxy.values()].map((driver) => driver.finish?.()));

function end(path: string, isGone: boolean): void {
  const driver = commanderProxy.get(path);
  commanderProxy.delete(path);
  try {
    driver?.destroy(isGone);
  } catch (error) {
    // The others still have motors to stop.
    log.error('driver not ended', path, error);
  }
}

deviceEventEmitter.on('disconnected', (path) => end(path, true));
deviceEventEmitter.on('destroy', () => [...commanderProxy.keys()].forEach((path) => end(path, false)));
