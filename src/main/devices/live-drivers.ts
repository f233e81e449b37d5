import { deviceEventEmitter } from '../events/event-channels.ts';
import { log } from '../support/log.ts';
import { findMode, modesOf, type DeviceIds, type TypeId } from './catalogue/mode-lookup.ts';
import type { DriverName } from './catalogue/types.ts';
import type { HidDevice } from './hid-port.ts';

/** Serves one connected controller. Requests reach it as events under its device's id. */
export interface DeviceDriver {
  /** The whole window waits while the controller is read. */
  readonly masksWindow?: boolean;
  /** Reads a raw-HID controller and announces it. Rejects when that fails; it can then be called again. */
  loadProfile?(device: HidDevice): Promise<void>;
  /** Takes a handle of the native library. */
  bindDevice?(handle: unknown): void;
  /** Ends everything that the driver holds or waits for. */
  destroy(): void;
}

export type DriverFactory = (
  vendorId: number,
  productId: number,
  /** Of the configuration interface, or the native library's id as text. */
  path: string,
  deviceTypeId?: TypeId,
  deviceTypeThemeId?: TypeId,
) => DeviceDriver | undefined;

interface LiveDriver {
  readonly vendorId: number;
  readonly productId: number;
  readonly path: string;
  readonly proxy: DeviceDriver;
}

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

/** The drivers of all connected controllers. */
export const commanderProxy: LiveDriver[] = [];

/** Nothing when the model has no driver yet. */
export function getCommanderProxy(device: DeviceIds & { path: string }): DeviceDriver | undefined {
  const { vendorId, productId, path, deviceTypeId, deviceTypeThemeId } = device;
  const live = commanderProxy.find(
    (driver) => driver.path === path && driver.vendorId === vendorId && driver.productId === productId,
  );
  if (live) return live.proxy;
  const proxy = getDeviceProxy(device)?.(vendorId, productId, path, deviceTypeId, deviceTypeThemeId);
  if (proxy) commanderProxy.push({ vendorId, productId, path, proxy });
  else log.warn('no driver for this model, device ignored: ', { vendorId, productId, path, deviceTypeId });
  return proxy;
}

/** False once its controller has gone. */
export const isLive = (driver: DeviceDriver): boolean => commanderProxy.some(({ proxy }) => proxy === driver);

function end({ path, proxy }: LiveDriver): void {
  try {
    proxy.destroy();
  } catch (error) {
    // The others still have motors to stop.
    log.error('driver not ended', path, error);
  }
}

deviceEventEmitter.on('disconnected', (path) => {
  log.info('commanderProxy disconnect: ', path);
  const place = commanderProxy.findIndex((driver) => driver.path === path);
  if (place >= 0) end(commanderProxy.splice(place, 1)[0]!);
});

deviceEventEmitter.on('destroy', () => {
  log.info('commanderProxy destroy: ');
  commanderProxy.splice(0).forEach(end);
});
