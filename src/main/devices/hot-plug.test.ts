import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { settings } from '../support/settings.ts';
import { listHidDevices, type HidDevice } from './hid-port.ts';
import { registerDriver } from './live-drivers.ts';
import { startUsbMonitoring, stopUsbMonitoring } from './hot-plug.ts';
import { listUsbDevices, watchUsb, type UsbDeviceInfo } from './usb-port.ts';

vi.mock('./hid-port.ts', () => ({ listHidDevices: vi.fn() }));
vi.mock('./usb-port.ts', () => ({ watchUsb: vi.fn(), listUsbDevices: vi.fn(async () => []) }));

const V6 = { vendorId: settings.usbVendorId, productId: 4125 };
const usb = (productId = V6.productId): UsbDeviceInfo => ({
  ...V6,
  productId,
  deviceAddress: 1,
  deviceName: '',
  manufacturer: '',
  serialNumber: '',
});
const pad = (path: string): HidDevice => ({ ...V6, path, usagePage: 65520, release: 0, interface: 1 });

let present: HidDevice[] = [];
let watcher: Parameters<typeof watchUsb>[0];
const loadProfile = vi.fn((_device: HidDevice) => {});
registerDriver('V6', () => ({ loadProfile, destroy() {} }));
const loadedPaths = (): string[] => loadProfile.mock.calls.map(([{ path }]) => path);
const removed = vi.fn();
deviceEventEmitter.on('deviceRemoved', removed);

const plug = (device = usb()): void => watcher.arrived(device);
const unplug = (device = usb()): void => watcher.left(device);

beforeEach(async () => {
  vi.useFakeTimers();
  present = [];
  vi.mocked(listHidDevices).mockImplementation(async () => present);
  vi.mocked(watchUsb).mockImplementation((given) => {
    watcher = given;
    return () => {};
  });
  await startUsbMonitoring();
  vi.clearAllMocks();
});
afterEach(stopUsbMonitoring);

it('finds two controllers that arrive together and show themselves late', async () => {
  plug();
  plug();
  setTimeout(() => present.push(pad('a')), 100);
  setTimeout(() => present.push(pad('b')), 400);
  await vi.advanceTimersByTimeAsync(1000);
  expect(loadedPaths()).toEqual(['a', 'b']);
});

it('finds a controller that came just before the watch and shows itself late', async () => {
  stopUsbMonitoring();
  vi.mocked(listUsbDevices).mockResolvedValueOnce([usb()]);
  setTimeout(() => present.push(pad('a')), 400);
  await startUsbMonitoring();
  await vi.advanceTimersByTimeAsync(1000);
  expect(loadedPaths()).toEqual(['a']);
});

it('looks five times for a controller that never shows itself', async () => {
  plug();
  await vi.advanceTimersByTimeAsync(5000);
  expect(listHidDevices).toHaveBeenCalledTimes(5);
});

it('of two equal controllers, forgets the one that was unplugged', async () => {
  present = [pad('a'), pad('b')];
  plug();
  await vi.advanceTimersByTimeAsync(10);
  present = [pad('b')];
  unplug();
  expect(removed).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(200);
  expect(removed.mock.calls).toEqual([['a']]);

  present = [];
  unplug();
  expect(removed.mock.calls).toEqual([['a'], ['b']]);
});

it('only tells of models that update as a drive', async () => {
  const told = vi.fn();
  deviceEventEmitter.on('h5seStateChanged', told);
  plug(usb(4112));
  unplug(usb(4112));
  await vi.advanceTimersByTimeAsync(1000);
  expect(told.mock.calls).toEqual([[true], [false]]);
  expect(listHidDevices).not.toHaveBeenCalled();
});
