import { sleep } from '#common/times.ts';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { settings } from '../support/settings.ts';
import { log } from '../support/log.ts';
import { deviceModels } from './catalogue/device-models.ts';
import { controllerRegistry } from './controller-registry.ts';
import { hidModeServices } from './hid-mode-services.ts';
import { listHidDevices, type HidDevice } from './hid-port.ts';
import { loadDevice } from './live-drivers.ts';
import { listUsbDevices, watchUsb, type UsbDeviceInfo } from './usb-port.ts';

const MOST_PASSES = 5;
const BETWEEN_PASSES = 150;
const RESCAN_AFTER_REMOVAL = 200;
const MODE_SWITCH_DELAY = 300;
/** Besides the maker's own, two makers whose controllers may carry our products. */
const VENDORS = [settings.usbVendorId, 1356, 1406];
/** These are never opened; the page only hears whether one is there. */
const H5SE_PRODUCTS = new Set([4112, 4201, 4209, 4211, 4213, 4215, 4239, 4196, 4197, 4217]);

/** Interfaces that a pass has found and not yet seen vanish. */
let cachedHidDevices: HidDevice[] = [];
let running: Promise<unknown> = Promise.resolve();
let endWatch: (() => void) | undefined;
let monitoring = new AbortController();

/**
 * A USB controller appears before its HID interface does, so it is looked for several times. Each arrival looks
 * for itself: of two at once, one may find the other.
 */
async function connectPasses({ signal }: AbortController): Promise<void> {
  for (let count = 0; count < MOST_PASSES; count++) {
    if (count) log.warn('retry to connect devices, count: ', count);
    const found = await connectAllHidDevices();
    log.info('conenction result: ', found);
    if (!found) await sleep(BETWEEN_PASSES);
    if (found || signal.aborted) return;
  }
  log.warn('cannot find any supported devices');
}

/** One look at all interfaces present. Passes run one after another, so an old list never undoes a new one. */
export function connectAllHidDevices(): Promise<boolean> {
  const pass = running.then(async () => tryToConnectDevicesImmediately(await listHidDevices(VENDORS)));
  running = pass.catch(() => undefined);
  return pass;
}

/** Loads what is new and announces what has gone; true when a controller was handed to its driver. */
export function tryToConnectDevicesImmediately(devices: readonly HidDevice[]): boolean {
  const supported = devices.filter((device) => deviceModels.isSupportedDevice(device));
  const added = supported.filter(
    ({ path, usagePage }) =>
      !cachedHidDevices.some((known) => known.path === path && known.usagePage === usagePage),
  );
  const present = new Set(supported.map(({ path }) => path));
  const removed = new Set(cachedHidDevices.map(({ path }) => path).filter((path) => !present.has(path)));
  cachedHidDevices.push(...added);
  for (const device of added) {
    loadDevice(device);
    deviceEventEmitter.emit('deviceAdded', { ...device });
  }
  for (const path of removed) emitDeviceRemoved(path);
  return added.length > 0;
}

export const emitDeviceRemoved = (path: string): void => deviceEventEmitter.emit('deviceRemoved', path);

const isOurH5se = ({ vendorId, productId }: UsbDeviceInfo): boolean =>
  vendorId === settings.usbVendorId && H5SE_PRODUCTS.has(productId);

function arrived(device: UsbDeviceInfo): void {
  const nativeSupport = deviceModels.isSupportedDevice(device);
  log.debug('device added: ', device, ' nativeSupport: ', nativeSupport);
  if (isOurH5se(device)) {
    log.info('H5SE detected, skip hidModeServices');
    deviceEventEmitter.emit('h5seStateChanged', true);
    return;
  }
  const method = hidModeServices.methodFor(device);
  if (method) setTimeout(() => void hidModeServices.fire(method), MODE_SWITCH_DELAY);
  else if (nativeSupport) void connectPasses(monitoring);
}

function left(device: UsbDeviceInfo): void {
  if (device.vendorId !== settings.usbVendorId) return;
  log.debug('device removed: ', device);
  if (isOurH5se(device)) {
    log.info('H5SE remove');
    deviceEventEmitter.emit('h5seStateChanged', false);
    return;
  }
  for (const { path } of interfacesOf(device)) emitDeviceRemoved(path);
  setTimeout(() => void connectAllHidDevices(), RESCAN_AFTER_REMOVAL);
}

/** Without a serial number two equal controllers can't be told apart here; the next pass finds the right one. */
function interfacesOf({ vendorId, productId, serialNumber }: UsbDeviceInfo): HidDevice[] {
  const alike = cachedHidDevices.filter(
    (known) => known.vendorId === vendorId && known.productId === productId,
  );
  if (serialNumber) return alike.filter((known) => known.serialNumber === serialNumber);
  if (alike.length < 2) return alike;
  log.warn(
    'skip remove cached HID devices by USB remove, serialNumber is empty and multiple devices matched',
    alike,
  );
  return [];
}

function forget(path: string): void {
  log.info('removeDeviceById', path);
  cachedHidDevices = cachedHidDevices.filter((known) => known.path !== path);
  controllerRegistry.removeController(path);
}

/** A controller that could not be read is tried again by the next pass. */
export function retryLater(path: string): void {
  cachedHidDevices = cachedHidDevices.filter((known) => known.path !== path);
}

const hasInterface = ({ vendorId, productId }: UsbDeviceInfo): boolean =>
  cachedHidDevices.some((known) => known.vendorId === vendorId && known.productId === productId);

/** What came just before the watch began may still be without its HID interface. */
async function lookForEarlyDevices(): Promise<void> {
  const present = await listUsbDevices();
  if (present.some(isOurH5se)) deviceEventEmitter.emit('h5seStateChanged', true);
  if (present.some((device) => deviceModels.isSupportedDevice(device) && !hasInterface(device)))
    await connectPasses(monitoring);
}

export async function startUsbMonitoring(): Promise<void> {
  deviceEventEmitter.on('deviceRemoved', forget);
  monitoring = new AbortController();
  endWatch = watchUsb({ arrived, left });
  await connectAllHidDevices();
  lookForEarlyDevices().catch((error) => log.error('usbDetect', error));
  setTimeout(() => void hidModeServices.fireAllHidDevices(), MODE_SWITCH_DELAY);
}

export function stopUsbMonitoring(): void {
  endWatch?.();
  monitoring.abort();
  deviceEventEmitter.off('deviceRemoved', forget);
  cachedHidDevices = [];
}
