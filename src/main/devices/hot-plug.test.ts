import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { sleep } from '#common/times.ts';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { settings } from '../support/settings.ts';
import { listHidDevices, type HidDevice } from './hid-port.ts';
import { loadAgain, startUsbMonitoring, stopUsbMonitoring } from './hot-plug.ts';
import { loadDevice } from './load-device.ts';
import { listUsbDevices, watchUsb, type UsbDeviceInfo } from './usb-port.ts';

vi.mock('./hid-port.ts', () => ({ listHidDevices: vi.fn() }));
vi.mock('./usb-port.ts', () => ({ watchUsb: vi.fn(), listUsbDevices: vi.fn(async () => []) }));
vi.mock('./load-device.ts', () => ({ loadDevice: vi.fn() }));

const V6 = { vendorId: settings.usbVendorId, productId: 4125 };
const usb = (productId = V6.productId): UsbDeviceInfo => ({ ...V6, productId, deviceName: '' });
const pad = (path: string): HidDevice => ({ ...V6, path, usagePage: 65520, release: 0, interface: 1 });

let present: HidDevice[] = [];
let watcher: Parameters<typeof watchUsb>[0];
/** What came, and with a minus what went. */
let changes: string[] = [];
vi.mocked(loadDevice).mockImplementation(({ path }) => void changes.push(path));
deviceEventEmitter.on('deviceRemoved', (path) => changes.push(`-${path}`));

const after = (time: number): Promise<unknown> => vi.advanceTimersByTimeAsync(time);

beforeEach(async () => {
  vi.useFakeTimers();
  [present, changes] = [[], []];
  vi.mocked(listHidDevices).mockImplementation(async () => present);
  vi.mocked(watchUsb).mockImplementation(async (given) => void (watcher = given));
  void startUsbMonitoring();
  await after(20_000);
});
afterEach(stopUsbMonitoring);

it('finds two controllers that arrive together, one of them seconds before its interface', async () => {
  watcher.arrived(usb());
  watcher.arrived(usb());
  setTimeout(() => (present = [pad('a')]), 90);
  setTimeout(() => (present = [pad('a'), pad('b')]), 4000);
  await after(200);
  expect(changes).toEqual(['a']);
  await after(10_000);
  expect(changes).toEqual(['a', 'b']);
});

it('of two equal controllers, forgets the one that was unplugged', async () => {
  present = [pad('a'), pad('b')];
  watcher.arrived(usb());
  await after(10);
  watcher.left(usb());
  present = [pad('b')];
  await after(200);
  expect(changes).toEqual(['a', 'b', '-a']);
});

it('undoes nothing when an older list comes late', async () => {
  const older = present;
  vi.mocked(listHidDevices).mockImplementationOnce(() => sleep(300).then(() => older));
  watcher.arrived(usb());
  await after(10);
  present = [pad('a')];
  watcher.arrived(usb());
  await after(10_000);
  expect(changes).toEqual(['a']);
});

it('loads a controller anew after its update, and still notices when it goes meanwhile', async () => {
  present = [pad('a')];
  watcher.arrived(usb());
  await after(10);
  loadAgain('a');
  expect(changes).toEqual(['a', 'a']);
  present = [];
  loadAgain('a');
  watcher.left(usb());
  await after(200);
  expect(changes.at(-1)).toBe('-a');
});

it('goes on when the interfaces can’t be listed for a moment, and ends with the window', async () => {
  vi.mocked(listHidDevices).mockRejectedValueOnce(new Error('busy'));
  watcher.arrived(usb());
  await after(10);
  present = [pad('a')];
  await after(200);
  expect(changes).toEqual(['a']);
  watcher.left(usb());
  stopUsbMonitoring();
  present = [];
  await after(10_000);
  expect(changes).toEqual(['a']);
});

it('only tells of models that update as a drive', async () => {
  const told = vi.fn();
  deviceEventEmitter.on('h5seStateChanged', told);
  vi.mocked(listHidDevices).mockClear();
  watcher.arrived(usb(4112));
  watcher.left(usb(4112));
  vi.mocked(listUsbDevices).mockResolvedValueOnce([usb(4112)]);
  expect(listHidDevices).not.toHaveBeenCalled();
  void startUsbMonitoring();
  await after(10);
  expect(told.mock.calls).toEqual([[true], [false], [true]]);
});
