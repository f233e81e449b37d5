import { expect, it, vi } from 'vitest';
import { registerDriver } from '../devices/live-drivers.ts';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { followDevices } from '../devices/present-devices.ts';
import { connectionService } from './connections.ts';
import type { SdkListener } from './library/sdk.ts';

const p6s = { vendorId: 0x7a1e, productId: 0x1141, deviceName: '' };
/** What the service passed when it opened the library. */
const sdkListener = vi.hoisted(() => ({}) as SdkListener);
vi.mock('./library/sdk.ts', () => ({
  openSdk: async (_: unknown, listener: SdkListener) => Object.assign(sdkListener, listener),
}));
vi.mock('../devices/usb-port.ts', () => ({ watchUsb: vi.fn(), listUsbDevices: () => [p6s] }));

it('keeps a new connection when the check of the old one at the same handle ends later', async () => {
  const [bindDevice, removed] = [vi.fn(), vi.fn()];
  registerDriver('P6S', () => ({ bindDevice, destroy: () => undefined }));
  followDevices();
  deviceEventEmitter.on('deviceRemoved', removed);
  const identify = vi.fn(async (): Promise<[number]> => [0]);
  const library = { GetHardwareID: async () => p6s, GetDeviceInfo: async () => null };
  await connectionService({ build: { file: '', drivers: ['P6S'] }, bind: () => library, identify }).start();
  const connect = () => sdkListener.deviceChanged({ handle: 1, deviceId: 7, isPresent: true });
  const disconnect = () => sdkListener.deviceChanged({ handle: 0, deviceId: 7, isPresent: false });
  connect();
  await expect.poll(() => bindDevice.mock.calls.length).toBe(1);

  let answerIdentify!: (types: [number]) => void;
  identify.mockReturnValueOnce(new Promise((resolve) => (answerIdentify = resolve)));
  disconnect();
  connect();
  await expect.poll(() => bindDevice.mock.calls.length).toBe(2);
  answerIdentify([0]);
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect(removed).toHaveBeenCalledTimes(1);
  disconnect();
  expect(removed).toHaveBeenCalledTimes(2);
});
