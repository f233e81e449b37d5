import { sleep } from '#common/times.ts';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { settings } from '../support/settings.ts';
import { log } from '../support/log.ts';
import { deviceModels } from './catalogue/device-models.ts';
import { hidModeServices } from './hid-mode-services.ts';
import { listHidDevices, type HidDevice } from './hid-port.ts';
import { loadDevice } from './load-device.ts';
import { listUsbDevices, watchUsb, type UsbDeviceInfo } from './usb-port.ts';

/** In milliseconds. The pause between two scans grows by the factor, and scanning ends when it reaches the limit. */
const FIRST_PAUSE = 100;
const PAUSE_GROWTH = 1.5;
const PAUSE_LIMIT = 5000;
/** In milliseconds. */
const MODE_SWITCH_DELAY = 300;
/** Our own vendor id, and two others that our products may show up with. */
const VENDORS = [settings.usbVendorId, 1356, 1406];
/** Controllers that are never opened. The page is only told whether one is connected. */
const H5SE_PRODUCTS = new Set([4112, 4201, 4209, 4211, 4213, 4215, 4239, 4196, 4197, 4217]);

/** The supported interfaces that the last scan found. */
let cachedHidDevices: readonly HidDevice[] = [];
let lastScan = Promise.resolve();
let scanning = new AbortController();
let monitoring = new AbortController();

/**
 * Scans the HID interfaces several times. Call when a USB device has connected or disconnected: its interfaces follow
 * a moment later, or seconds later if the system meets the device for the first time.
 */
function restartScans(): void {
  scanning.abort();
  scanning = new AbortController();
  void scanRepeatedly(scanning.signal);
}

/** Loads a device as if it had just connected. Does nothing if it has disconnected. */
export function reloadDevice(path: string): void {
  const device = cachedHidDevices.find((connected) => connected.path === path);
  if (device) loadDevice(device);
}

/** For a device that has disconnected and reconnected between two scans: removes it, and loads it again. */
export function reconnectDevice(path: string): void {
  deviceEventEmitter.emit('deviceRemoved', path);
  reloadDevice(path);
}

async function scanRepeatedly(signal: AbortSignal): Promise<void> {
  for (let pause = FIRST_PAUSE; pause < PAUSE_LIMIT && !signal.aborted; pause *= PAUSE_GROWTH) {
    await connectAllHidDevices();
    await sleep(pause);
  }
}

/** Scans once. Scans run one after another, so that an old list never replaces a newer one. */
function connectAllHidDevices(): Promise<void> {
  const { signal } = monitoring;
  const scan = async (): Promise<void> => {
    const devices = await listHidDevices(VENDORS);
    if (!signal.aborted) tryToConnectDevicesImmediately(devices);
  };
  lastScan = lastScan.then(scan).catch((error) => log.error('controllers not listed', error));
  return lastScan;
}

/** Loads new devices, and announces those that have disconnected. */
function tryToConnectDevicesImmediately(devices: readonly HidDevice[]): void {
  const devicesBefore = cachedHidDevices;
  cachedHidDevices = devices.filter((device) => deviceModels.isSupportedDevice(device));
  for (const device of without(cachedHidDevices, devicesBefore)) loadDevice(device);
  for (const { path } of without(devicesBefore, cachedHidDevices))
    deviceEventEmitter.emit('deviceRemoved', path);
}

const without = (devices: readonly HidDevice[], excluded: readonly HidDevice[]): HidDevice[] =>
  devices.filter(({ path }) => !excluded.some((device) => device.path === path));

const isOurH5se = ({ vendorId, productId }: UsbDeviceInfo): boolean =>
  vendorId === settings.usbVendorId && H5SE_PRODUCTS.has(productId);

/** Leaves out the device name: it can hold the serial number of a phone or a disk, and support gets the log. */
const forLog = ({ vendorId, productId }: UsbDeviceInfo): object => ({ vendorId, productId });

function arrived(device: UsbDeviceInfo): void {
  log.debug('device added: ', forLog(device));
  const method = hidModeServices.methodFor(device);
  if (method) setTimeout(() => void hidModeServices.fire(method), MODE_SWITCH_DELAY);
  onUsbChange(device, true);
}

function left(device: UsbDeviceInfo): void {
  log.debug('device removed: ', forLog(device));
  onUsbChange(device, false);
}

function onUsbChange(device: UsbDeviceInfo, isPresent: boolean): void {
  if (isOurH5se(device)) deviceEventEmitter.emit('h5seStateChanged', isPresent);
  else if (deviceModels.isSupportedDevice(device)) restartScans();
}

export async function startUsbMonitoring(): Promise<void> {
  monitoring = new AbortController();
  restartScans();
  await watchUsb({ arrived, left }, monitoring.signal);
  if ((await listUsbDevices()).some(isOurH5se)) deviceEventEmitter.emit('h5seStateChanged', true);
  await sleep(MODE_SWITCH_DELAY);
  await hidModeServices.fireAllHidDevices();
}

export function stopUsbMonitoring(): void {
  monitoring.abort();
  scanning.abort();
  cachedHidDevices = [];
}
