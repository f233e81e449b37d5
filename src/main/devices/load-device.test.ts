import { beforeEach, expect, it, vi } from 'vitest';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { appStore } from '../store/app-store.ts';
import { log } from '../support/log.ts';
import { makerConstants } from '../support/maker-constants.ts';
import type { HidDevice } from './hid-port.ts';
import { registerDriver, SilentController } from './live-drivers.ts';
import { loadDevice, upgradingDevices } from './load-device.ts';

const device = { vendorId: makerConstants.usbVendorId, productId: 4125, path: 'pad' } as HidDevice;
const loadProfile = vi.fn<() => Promise<void>>();
const prompt = vi.fn();
registerDriver('V6', () => ({ loadProfile, destroy: () => {} }));
deviceEventEmitter.on('promptMsg', prompt);

const loading = () => appStore.getters.getLoadingDevices;
const pass = (time: number): Promise<unknown> => vi.advanceTimersByTimeAsync(time);

beforeEach(() => {
  log.transports.console.level = false;
  vi.useFakeTimers();
  vi.resetAllMocks();
  deviceEventEmitter.emit('disconnected', 'pad');
});

it('retries while another program holds the controller, and tells the player only when that takes long', async () => {
  loadProfile.mockRejectedValue(new Error('busy'));
  loadDevice(device);
  const expected = { deviceId: 'pad', productType: 'V6', AssetsFolder: 'V6/White' };
  expect(loading()).toEqual([expected]);
  await pass(1000);
  expect(loading()).toEqual([expected]);
  expect(prompt).not.toHaveBeenCalled();
  // Setting the computer's clock back changes no timeout.
  vi.setSystemTime(Date.now() - 3_600_000);
  const logged = vi.spyOn(log, 'error');
  await pass(60_000);
  expect(loading()).toEqual([]);
  expect(prompt.mock.calls).toEqual([['PleaseReconnectDevice']]);
  // The same failure is logged only once, and that was before.
  expect(logged).not.toHaveBeenCalled();

  loadProfile.mockResolvedValue();
  await pass(2000);
  const tries = loadProfile.mock.calls.length;
  await pass(60_000);
  expect(loadProfile).toHaveBeenCalledTimes(tries);
});

it('accepts that the controller of a receiver is off, and reads it at its first report', async () => {
  const receiver = { ...device, productId: 4138 };
  let sendReport = (): void => {};
  loadProfile.mockImplementation(async () => {
    throw new SilentController(new Promise((resolve) => (sendReport = resolve)));
  });
  loadDevice(receiver);
  await pass(10_000);
  expect([loading(), prompt.mock.calls]).toEqual([[], []]);
  loadProfile.mockClear();
  await pass(60_000);
  expect(loadProfile).toHaveBeenCalledTimes(2);
  loadProfile.mockResolvedValue();
  sendReport();
  await pass(0);
  expect(loadProfile).toHaveBeenCalledTimes(3);
});

it('stops loading a controller that was unplugged', async () => {
  loadProfile.mockRejectedValue(new Error('gone'));
  loadDevice(device);
  await pass(500);
  deviceEventEmitter.emit('disconnected', 'pad');
  loadProfile.mockClear();
  await pass(60_000);
  expect(loadProfile).not.toHaveBeenCalled();
  expect(prompt).not.toHaveBeenCalled();
});

it('loads no controller while it is being flashed', async () => {
  upgradingDevices.add('pad');
  loadDevice(device);
  await pass(60_000);
  upgradingDevices.delete('pad');
  expect(loadProfile).not.toHaveBeenCalled();
});
