import { expect, it, vi } from 'vitest';
import { registerDriver } from '../devices/live-drivers.ts';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { followDevices } from '../devices/present-devices.ts';
import { serviceFor } from './arrivals.ts';
import type { SdkListener } from './library/sdk.ts';

const p6s = { vendorId: 0x7a1e, productId: 0x1141, deviceName: '' };
const heard = vi.hoisted(() => ({}) as SdkListener);
vi.mock('./library/sdk.ts', () => ({
  openSdk: async (_: unknown, listener: SdkListener) => Object.assign(heard, listener),
}));
vi.mock('../devices/usb-port.ts', () => ({ watchUsb: vi.fn(), listUsbDevices: () => [p6s] }));

it('keeps to the next one at a handle while it still asks whether the one before is back', async () => {
  const [bindDevice, removed] = [vi.fn(), vi.fn()];
  registerDriver('P6S', () => ({ bindDevice, destroy: () => undefined }));
  followDevices();
  deviceEventEmitter.on('deviceRemoved', removed);
  const identify = vi.fn(async (): Promise<[number]> => [0]);
  const library = { GetHardwareID: async () => p6s, GetDeviceInfo: async () => null };
  await serviceFor({ build: { file: '', drivers: ['P6S'] }, bind: () => library, identify }).start();
  const come = () => heard.deviceChanged({ handle: 1, deviceId: 7, isPresent: true });
  const leave = () => heard.deviceChanged({ handle: 0, deviceId: 7, isPresent: false });
  come();
  await expect.poll(() => bindDevice.mock.calls.length).toBe(1);

  let answer!: (types: [number]) => void;
  identify.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
  leave();
  come();
  await expect.poll(() => bindDevice.mock.calls.length).toBe(2);
  answer([0]);
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect(removed).toHaveBeenCalledTimes(1);
  leave();
  expect(removed).toHaveBeenCalledTimes(2);
});
