import { sleep } from '#common/times.ts';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { settings } from '../support/settings.ts';
import { log } from '../support/log.ts';
import { deviceModels } from './catalogue/device-models.ts';
import { hidModeServices } from './hid-mode-services.ts';
import { listHidDevices, type HidDevice } from './hid-port.ts';
import { loadDevice } from './load-device.ts';
import { listUsbDevices, watchUsb, type UsbDeviceInfo } from './usb-port.ts';

const FIRST_PAUSE = 100;
/** Each pause between two looks is so much longer than the one before, until the last. */
const PAUSE_GROWTH = 1.5;
const LAST_PAUSE = 5000;
const MODE_SWITCH_DELAY = 300;
/** Besides the maker's own, two makers whose controllers may carry our products. */
const VENDORS = [settings.usbVendorId, 1356, 1406];
/** These are never opened; the page only hears whether one is there. */
const H5SE_PRODUCTS = new Set([4112, 4201, 4209, 4211, 4213, 4215, 4239, 4196, 4197, 4217]);

/** The interfaces that were there at the last look. */
let cachedHidDevices: readonly HidDevice[] = [];
let lastPass = Promise.resolve();
let looking = new AbortController();
let monitoring = new AbortController();

/**
 * An interface comes a moment after its USB device, or, when the system first meets the device, seconds later;
 * and it goes a moment after it. So whatever the USB devices do, the interfaces are looked at again and again.
 */
function lookAgain(): void {
  looking.abort();
  looking = new AbortController();
  void look(looking.signal);
}

/** As if it had just come. One that has gone is loaded when it is back. */
export function loadAgain(path: string): void {
  const device = cachedHidDevices.find((known) => known.path === path);
  if (device) loadDevice(device);
}

/** For one that has left and come back unseen. */
export function comeAnew(path: string): void {
  deviceEventEmitter.emit('deviceRemoved', path);
  loadAgain(path);
}

async function look(signal: AbortSignal): Promise<void> {
  for (let pause = FIRST_PAUSE; pause < LAST_PAUSE && !signal.aborted; pause *= PAUSE_GROWTH) {
    await connectAllHidDevices();
    await sleep(pause);
  }
}

/** Passes run one after another, so that an old list never undoes a new one. */
function connectAllHidDevices(): Promise<void> {
  const { signal } = monitoring;
  const pass = async (): Promise<void> => {
    const devices = await listHidDevices(VENDORS);
    if (!signal.aborted) tryToConnectDevicesImmediately(devices);
  };
  lastPass = lastPass.then(pass).catch((error) => log.error('controllers not listed', error));
  return lastPass;
}

/** Loads what is new and announces what has gone. */
function tryToConnectDevicesImmediately(devices: readonly HidDevice[]): void {
  const before = cachedHidDevices;
  cachedHidDevices = devices.filter((device) => deviceModels.isSupportedDevice(device));
  for (const device of without(cachedHidDevices, before)) loadDevice(device);
  for (const { path } of without(before, cachedHidDevices)) deviceEventEmitter.emit('deviceRemoved', path);
}

const without = (devices: readonly HidDevice[], others: readonly HidDevice[]): HidDevice[] =>
  devices.filter(({ path }) => !others.some((other) => other.path === path));

const isOurH5se = ({ vendorId, productId }: UsbDeviceInfo): boolean =>
  vendorId === settings.usbVendorId && H5SE_PRODUCTS.has(productId);

/** The name can hold the serial number of a phone or a disk, and support gets the log. */
const forLog = ({ vendorId, productId }: UsbDeviceInfo): object => ({ vendorId, productId });

function arrived(device: UsbDeviceInfo): void {
  log.debug('device added: ', forLog(device));
  const method = hidModeServices.methodFor(device);
  if (method) setTimeout(() => void hidModeServices.fire(method), MODE_SWITCH_DELAY);
  followChange(device, true);
}

function left(device: UsbDeviceInfo): void {
  log.debug('device removed: ', forLog(device));
  followChange(device, false);
}

function followChange(device: UsbDeviceInfo, isPresent: boolean): void {
  if (isOurH5se(device)) deviceEventEmitter.emit('h5seStateChanged', isPresent);
  else if (deviceModels.isSupportedDevice(device)) lookAgain();
}

export async function startUsbMonitoring(): Promise<void> {
  monitoring = new AbortController();
  lookAgain();
  await watchUsb({ arrived, left }, monitoring.signal);
  if ((await listUsbDevices()).some(isOurH5se)) deviceEventEmitter.emit('h5seStateChanged', true);
  await sleep(MODE_SWITCH_DELAY);
  await hidModeServices.fireAllHidDevices();
}

export function stopUsbMonitoring(): void {
  monitoring.abort();
  looking.abort();
  cachedHidDevices = [];
}
