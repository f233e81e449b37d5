import { beforeEach, expect, it, vi } from 'vitest';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { appStore } from '../store/app-store.ts';
import { log } from '../support/log.ts';
import { settings } from '../support/settings.ts';
import type { HidDevice } from './hid-port.ts';
import { registerDriver, SilentController } from './live-drivers.ts';
import { loadDevice, upgradingDevices } from './load-device.ts';

const device = { vendorId: settings.usbVendorId, productId: 4125, path: 'pad' } as HidDevice;
const loadProfile = vi.fn<() => Promise<void>>();
const prompt = vi.fn();
registerDriver('V6', () => ({ loadProfile, destroy: () => {} }));
deviceEventEmitter.on('promptMsg', prompt);

const loading = () => appStore.getters.getLoadingDevices;
const after = (time: number): Promise<unknown> => vi.advanceTimersByTimeAsync(time);

beforeEach(() => {
  log.transports.console.level = false;
  vi.useFakeTimers();
  vi.resetAllMocks();
  deviceEventEmitter.emit('disconnected', 'pad');
});

it('tries again what another program holds, and says so only when it takes long', async () => {
  loadProfile.mockRejectedValue(new Error('busy'));
  loadDevice(device);
  const expected = { deviceId: 'pad', productType: 'V6', AssetsFolder: 'V6/White' };
  expect(loading()).toEqual([expected]);
  await after(1000);
  expect(loading()).toEqual([expected]);
  expect(prompt).not.toHaveBeenCalled();
  // Whatever happens to the computer's clock.
  vi.setSystemTime(Date.now() - 3_600_000);
  const logged = vi.spyOn(log, 'error');
  await after(60_000);
  expect(loading()).toEqual([]);
  expect(prompt.mock.calls).toEqual([['PleaseReconnectDevice']]);
  // It was told before, and once is enough.
  expect(logged).not.toHaveBeenCalled();

  loadProfile.mockResolvedValue();
  await after(2000);
  const tries = loadProfile.mock.calls.length;
  await after(60_000);
  expect(loadProfile).toHaveBeenCalledTimes(tries);
});

it('lets a controller be off behind its receiver, and reads it as soon as it speaks', async () => {
  const receiver = { ...device, productId: 4138 };
  let speak = (): void => {};
  const isOff = () => new SilentController(new Promise((resolve) => (speak = resolve)));
  loadProfile.mockImplementation(async () => {
    throw isOff();
  });
  loadDevice(receiver);
  await after(10_000);
  expect([loading(), prompt.mock.calls]).toEqual([[], []]);
  loadProfile.mockClear();
  await after(60_000);
  expect(loadProfile).toHaveBeenCalledTimes(2);
  loadProfile.mockResolvedValue();
  speak();
  await after(0);
  expect(loadProfile).toHaveBeenCalledTimes(3);
});

it('leaves a controller that was pulled out meanwhile alone', async () => {
  loadProfile.mockRejectedValue(new Error('gone'));
  loadDevice(device);
  await after(500);
  deviceEventEmitter.emit('disconnected', 'pad');
  loadProfile.mockClear();
  await after(60_000);
  expect(loadProfile).not.toHaveBeenCalled();
  expect(prompt).not.toHaveBeenCalled();
});

it('leaves a controller that takes new firmware alone', async () => {
  upgradingDevices.add('pad');
  loadDevice(device);
  await after(60_000);
  upgradingDevices.delete('pad');
  expect(loadProfile).not.toHaveBeenCalled();
});
