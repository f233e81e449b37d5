import { expect, it, vi } from 'vitest';
import { registerDriver } from '../devices/live-drivers.ts';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { followDevices } from '../devices/present-devices.ts';
import { connectionService, type ConnectedDevice } from './connections.ts';
import type { SdkListener } from './library/sdk.ts';

const p6s = { vendorId: 0x7a1e, productId: 0x1141, deviceName: '' };
const z9xs = { ...p6s, productId: 0x105a };
/** The listener that the service passed when it opened the library. */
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
  const identify = vi.fn(async () => ({ deviceTypeId: 0 }));
  const library = { GetHardwareID: async () => p6s, GetDeviceInfo: async () => null };
  await connectionService({ build: { file: '', drivers: ['P6S'] }, bind: () => library, identify }).start();
  const connect = () => sdkListener.deviceChanged({ handle: 1, deviceId: 7, isPresent: true });
  const disconnect = () => sdkListener.deviceChanged({ handle: 0, deviceId: 7, isPresent: false });
  connect();
  await expect.poll(() => bindDevice.mock.calls.length).toBe(1);

  let answerIdentify!: (typeIds: { deviceTypeId: number }) => void;
  identify.mockReturnValueOnce(new Promise((resolve) => (answerIdentify = resolve)));
  disconnect();
  connect();
  await expect.poll(() => bindDevice.mock.calls.length).toBe(2);
  answerIdentify({ deviceTypeId: 0 });
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect(removed).toHaveBeenCalledTimes(1);
  disconnect();
  expect(removed).toHaveBeenCalledTimes(2);
});

it('no longer waits for an earlier controller once its ids show that it is of another model', async () => {
  const servedHandles: number[] = [];
  const bindDevice = async (device: unknown) => {
    const connection = device as ConnectedDevice<unknown>;
    await connection.untilFirstOfModel();
    servedHandles.push(connection.handle);
  };
  registerDriver('P6S', () => ({ bindDevice, destroy: () => undefined }));
  let answersIds = false;
  const library = {
    GetHardwareID: async (handle: number) => (handle === 2 ? p6s : answersIds ? z9xs : null),
    GetDeviceInfo: async () => null,
  };
  const identify = async (_: unknown, handle: number) => (handle === 2 ? { deviceTypeId: 0 } : null);
  await connectionService({ build: { file: '', drivers: ['P6S'] }, bind: () => library, identify }).start();
  for (const handle of [1, 2]) sdkListener.deviceChanged({ handle, deviceId: handle, isPresent: true });
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect(servedHandles).not.toContain(2);
  answersIds = true;
  await expect.poll(() => servedHandles).toContain(2);
});
