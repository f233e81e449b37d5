import { sleep } from '#common/times.ts';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { makerConstants } from '../support/maker-constants.ts';
import { log } from '../support/log.ts';
import { deviceModels } from './catalogue/device-models.ts';
import { hidModeServices } from './hid-mode-services.ts';
import { listHidDevices, type HidDevice } from './hid-port.ts';
import { loadDevice } from './load-device.ts';
import { listUsbDevices, watchUsb, type UsbDeviceInfo } from './usb-port.ts';

// A scan lists the connected HID interfaces. The pause after each scan is `PAUSE_FACTOR` times as long as the one
// before. A series of scans ends when the next pause would reach `PAUSE_LIMIT`. The pauses are in milliseconds.
const FIRST_PAUSE = 100;
const PAUSE_FACTOR = 1.5;
const PAUSE_LIMIT = 5000;
/**
 * How long after its connection a controller is switched into the mode in which it can be configured, in milliseconds.
 */
const MODE_SWITCH_DELAY = 300;
/** The USB vendor ids whose HID interfaces are scanned. So far, all models in the catalogue have the first one. */
const SCANNED_VENDORS = [makerConstants.usbVendorId, 1356, 1406];
/** The USB product ids of the H5 SE, which this program can flash, but not configure. */
const H5SE_PRODUCTS = new Set([4112, 4201, 4209, 4211, 4213, 4215, 4239, 4196, 4197, 4217]);

/** The configuration interfaces of all controllers that the last scan has found. */
let cachedHidDevices: readonly HidDevice[] = [];
/** Resolves when all scans that were requested so far have ended. */
let lastScan = Promise.resolve();
/** Ends the current series of scans. Aborted when a new one starts or the window closes. */
let scanning = new AbortController();
/** Ends the watch for USB devices. Aborted when the window closes. */
let monitoring = new AbortController();

/**
 * Starts a new series of scans. Call when a USB device has connected or disconnected: its HID interfaces appear or
 * disappear a moment later, or seconds later if Windows meets the device for the first time.
 */
function restartScans(): void {
  scanning.abort();
  scanning = new AbortController();
  void scanRepeatedly(scanning.signal);
}

/** Loads a device as if it had just connected. Does nothing if the last scan hasn't found it. */
export function reloadDevice(path: string): void {
  const device = cachedHidDevices.find((connectedDevice) => connectedDevice.path === path);
  if (device) loadDevice(device);
}

/** Removes a device and loads it again. For a device that has disconnected and reconnected between two scans. */
export function reconnectDevice(path: string): void {
  deviceEventEmitter.emit('deviceRemoved', path);
  reloadDevice(path);
}

/** Scans ten times in about 11 s, with growing pauses. Ends early if the signal is aborted. */
async function scanRepeatedly(signal: AbortSignal): Promise<void> {
  for (let pause = FIRST_PAUSE; pause < PAUSE_LIMIT && !signal.aborted; pause *= PAUSE_FACTOR) {
    await connectAllHidDevices();
    await sleep(pause);
  }
}

/**
 * Scans once, and loads or removes the controllers that have connected or disconnected. Scans run one after the other, so
 * that an old list of devices never replaces a newer one.
 */
function connectAllHidDevices(): Promise<void> {
  // The signal is read before the scan: if the window closes and opens again meanwhile, `monitoring` has a new one.
  const { signal } = monitoring;
  const scan = async (): Promise<void> => {
    const connectedDevices = await listHidDevices(SCANNED_VENDORS);
    if (!signal.aborted) tryToConnectDevicesImmediately(connectedDevices);
  };
  lastScan = lastScan.then(scan).catch((error) => log.error('controllers not listed', error));
  return lastScan;
}

/** Call with the result of each scan. Loads the devices that are new, and removes those that have disconnected. */
function tryToConnectDevicesImmediately(connectedDevices: readonly HidDevice[]): void {
  const devicesBefore = cachedHidDevices;
  cachedHidDevices = connectedDevices.filter((device) => deviceModels.isSupportedDevice(device));
  for (const device of cachedHidDevices) if (!hasPath(devicesBefore, device.path)) loadDevice(device);
  for (const { path } of devicesBefore)
    if (!hasPath(cachedHidDevices, path)) deviceEventEmitter.emit('deviceRemoved', path);
}

const hasPath = (devices: readonly HidDevice[], path: string): boolean =>
  devices.some((device) => device.path === path);

const isH5se = ({ vendorId, productId }: UsbDeviceInfo): boolean =>
  vendorId === makerConstants.usbVendorId && H5SE_PRODUCTS.has(productId);

/**
 * What the log tells of a device. Players send logs to support, so the device's name is left out: it can contain the
 * serial number of a phone or a disk.
 */
const logEntryOf = ({ vendorId, productId }: UsbDeviceInfo): object => ({ vendorId, productId });

/** Called for every USB device that connects, also for those that are no controllers. */
function onConnect(device: UsbDeviceInfo): void {
  log.debug('device added: ', logEntryOf(device));
  // Some models can only be configured after a command that switches their mode.
  const modeCommand = hidModeServices.commandFor(device);
  if (modeCommand) setTimeout(() => void hidModeServices.fire(modeCommand), MODE_SWITCH_DELAY);
  // An H5 SE can't be configured, so it isn't loaded. The page is only told that it's connected.
  if (isH5se(device)) deviceEventEmitter.emit('h5seStateChanged', true);
  else if (deviceModels.isSupportedDevice(device)) restartScans();
}

function onDisconnect(device: UsbDeviceInfo): void {
  log.debug('device removed: ', logEntryOf(device));
  if (isH5se(device)) deviceEventEmitter.emit('h5seStateChanged', false);
  else if (deviceModels.isSupportedDevice(device)) restartScans();
}

/**
 * Loads all controllers that the program configures without the native library, now and as they connect. Also tells the
 * page whether an H5 SE is connected, and switches the mode of controllers that need it.
 */
export async function startUsbMonitoring(): Promise<void> {
  monitoring = new AbortController();
  // These scans run in the background. They load what is connected even if `watchUsb` fails.
  restartScans();
  await watchUsb({ onConnect, onDisconnect }, monitoring.signal);
  const connectedDevices = await listUsbDevices();
  if (connectedDevices.some(isH5se)) deviceEventEmitter.emit('h5seStateChanged', true);
  // Controllers that were already connected can also need a command that switches their mode.
  await sleep(MODE_SWITCH_DELAY);
  await hidModeServices.fireAllHidDevices();
}

/**
 * Stops looking for controllers, and forgets those that were found, so that they are loaded again for the next window.
 */
export function stopUsbMonitoring(): void {
  monitoring.abort();
  scanning.abort();
  cachedHidDevices = [];
}
