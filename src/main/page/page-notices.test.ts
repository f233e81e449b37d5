import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import type { DeviceRecord } from '#common/records/device.ts';
import { followDevices } from '../devices/present-devices.ts';
import { appStore } from '../store/app-store.ts';
import { deviceEventEmitter, mainEventBus } from '../events/event-channels.ts';
import { tellPage } from './page-channel.ts';
import { startWindowBridge } from './page-notices.ts';

vi.mock('./page-channel.ts', () => ({ tellPage: vi.fn(), onQuestion: vi.fn() }));

const sendMessage = vi.mocked(tellPage);
const deviceIds = (): string[] => appStore.getters.getDevices.map(({ deviceId }) => deviceId);

beforeAll(() => {
  startWindowBridge();
  followDevices();
});
beforeEach(() => void sendMessage.mockReset());

it('puts a loaded device into the store, and tells the page before the current one goes', () => {
  for (const deviceId of ['A', 'B']) deviceEventEmitter.emit('deviceLoaded', { deviceId } as DeviceRecord);
  appStore.dispatch('setCurrentDeviceId', 'A');
  expect(sendMessage).not.toHaveBeenCalled();

  deviceEventEmitter.emit('deviceRemoved', 'B');
  expect(sendMessage).not.toHaveBeenCalled();
  expect(deviceIds()).toEqual(['A']);

  const steps: unknown[] = [];
  sendMessage.mockImplementation((...[name]) => void steps.push(name, deviceIds()));
  deviceEventEmitter.on('disconnected', (id) => steps.push(id, deviceIds()));
  deviceEventEmitter.emit('deviceRemoved', 'A');
  expect(steps).toEqual(['CurrentDeviceRemovedNotice', ['A'], 'A', ['A']]);
  expect(deviceIds()).toEqual([]);
});

it('keeps what a driver does to its record later out of the store', () => {
  const record = { deviceId: 'C', state: { batteryLevel: 80 } } as DeviceRecord;
  deviceEventEmitter.emit('deviceLoaded', record);
  record.state.batteryLevel = 10;
  expect(appStore.getters.getDevices[0]?.state).toEqual({ batteryLevel: 80 });
});

it('forwards what a driver announces under the name that it gives', () => {
  const payload = { success: true, errorCode: '' };
  deviceEventEmitter.emit('deviceEventForward', {
    eventName: 'ProfileClipboardExportResult',
    deviceId: 'A',
    payload,
  });
  expect(sendMessage).toHaveBeenCalledWith('ProfileClipboardExportResult', { deviceId: 'A', payload });
});

it('forwards events of both channels', () => {
  deviceEventEmitter.emit('promptMsg', 'SyncedFromDevice');
  deviceEventEmitter.emit('reportRateSwitchSuccess');
  mainEventBus.emit('UDiskUpgradeFinished', { ret: true });
  expect(sendMessage.mock.calls).toEqual([
    ['PromptNotice', 'SyncedFromDevice'],
    ['ReportRateSwitchedNotice', true],
    ['UpgradeFinishedNotice', { ret: true }],
  ]);
});
