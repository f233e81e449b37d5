import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { sleep } from '#common/times.ts';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { makerConstants } from '../support/maker-constants.ts';
import { listHidDevices, type HidDevice } from './hid-port.ts';
import { reloadDevice, startUsbMonitoring, stopUsbMonitoring } from './hot-plug.ts';
import { loadDevice } from './load-device.ts';
import { listUsbDevices, watchUsb, type UsbDeviceInfo } from './usb-port.ts';

vi.mock('./hid-port.ts', () => ({ listHidDevices: vi.fn() }));
vi.mock('./usb-port.ts', () => ({ watchUsb: vi.fn(), listUsbDevices: vi.fn(async () => []) }));
vi.mock('./load-device.ts', () => ({ loadDevice: vi.fn() }));

const V6 = { vendorId: makerConstants.usbVendorId, productId: 4125 };
const usbDevice = (productId = V6.productId): UsbDeviceInfo => ({ ...V6, productId, deviceName: '' });
const hidDevice = (path: string): HidDevice => ({ ...V6, path, usagePage: 65520, release: 0, interface: 1 });

let connected: HidDevice[] = [];
let watcher: Parameters<typeof watchUsb>[0];
/** Paths of the devices that were loaded, and with a minus, of those that were removed. */
let changes: string[] = [];
vi.mocked(loadDevice).mockImplementation(({ path }) => void changes.push(path));
deviceEventEmitter.on('deviceRemoved', (path) => changes.push(`-${path}`));

const pass = (time: number): Promise<unknown> => vi.advanceTimersByTimeAsync(time);

beforeEach(async () => {
  vi.useFakeTimers();
  [connected, changes] = [[], []];
  vi.mocked(listHidDevices).mockImplementation(async () => connected);
  vi.mocked(watchUsb).mockImplementation(async (usbWatcher) => void (watcher = usbWatcher));
  void startUsbMonitoring();
  await pass(20_000);
});
afterEach(stopUsbMonitoring);

it('finds two controllers that arrive together, one of them seconds before its interface', async () => {
  watcher.onConnect(usbDevice());
  watcher.onConnect(usbDevice());
  setTimeout(() => (connected = [hidDevice('a')]), 90);
  setTimeout(() => (connected = [hidDevice('a'), hidDevice('b')]), 4000);
  await pass(200);
  expect(changes).toEqual(['a']);
  await pass(10_000);
  expect(changes).toEqual(['a', 'b']);
});

it('of two equal controllers, forgets the one that was unplugged', async () => {
  connected = [hidDevice('a'), hidDevice('b')];
  watcher.onConnect(usbDevice());
  await pass(10);
  watcher.onDisconnect(usbDevice());
  connected = [hidDevice('b')];
  await pass(200);
  expect(changes).toEqual(['a', 'b', '-a']);
});

it('keeps newer results when an older list comes late', async () => {
  const olderList = connected;
  vi.mocked(listHidDevices).mockImplementationOnce(() => sleep(300).then(() => olderList));
  watcher.onConnect(usbDevice());
  await pass(10);
  connected = [hidDevice('a')];
  watcher.onConnect(usbDevice());
  await pass(10_000);
  expect(changes).toEqual(['a']);
});

it('reloads a controller after its update, and still notices when it disconnects', async () => {
  connected = [hidDevice('a')];
  watcher.onConnect(usbDevice());
  await pass(10);
  reloadDevice('a');
  expect(changes).toEqual(['a', 'a']);
  connected = [];
  reloadDevice('a');
  watcher.onDisconnect(usbDevice());
  await pass(200);
  expect(changes.at(-1)).toBe('-a');
});

it('goes on when the interfaces can’t be listed for a moment, and ends with the window', async () => {
  vi.mocked(listHidDevices).mockRejectedValueOnce(new Error('busy'));
  watcher.onConnect(usbDevice());
  await pass(10);
  connected = [hidDevice('a')];
  await pass(200);
  expect(changes).toEqual(['a']);
  watcher.onDisconnect(usbDevice());
  stopUsbMonitoring();
  connected = [];
  await pass(10_000);
  expect(changes).toEqual(['a']);
});

it('only announces a controller that is never opened', async () => {
  const onStateChange = vi.fn();
  deviceEventEmitter.on('h5seStateChanged', onStateChange);
  vi.mocked(listHidDevices).mockClear();
  watcher.onConnect(usbDevice(4112));
  watcher.onDisconnect(usbDevice(4112));
  vi.mocked(listUsbDevices).mockResolvedValueOnce([usbDevice(4112)]);
  expect(listHidDevices).not.toHaveBeenCalled();
  void startUsbMonitoring();
  await pass(10);
  expect(onStateChange.mock.calls).toEqual([[true], [false], [true]]);
});
