import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import type { DeviceRecord } from '#common/records/device.ts';
import { followDevices } from '../devices/present-devices.ts';
import { appStore } from '../store/app-store.ts';
import { deviceEventEmitter, mainEventBus } from '../events/event-channels.ts';
import { notifyWindowPage } from './page-channel.ts';
import { forwardEventsToPage } from './page-notices.ts';

vi.mock('./page-channel.ts', () => ({ notifyWindowPage: vi.fn(), onQuestion: vi.fn() }));

const notifyMock = vi.mocked(notifyWindowPage);
const deviceIds = (): string[] => appStore.getters.getDevices.map(({ deviceId }) => deviceId);

beforeAll(() => {
  forwardEventsToPage();
  followDevices();
});
beforeEach(() => void notifyMock.mockReset());

it('puts a loaded device into the store, and notifies the page before the current one is removed', () => {
  for (const deviceId of ['A', 'B']) deviceEventEmitter.emit('deviceLoaded', { deviceId } as DeviceRecord);
  appStore.dispatch('setCurrentDeviceId', 'A');
  expect(notifyMock).not.toHaveBeenCalled();

  deviceEventEmitter.emit('deviceRemoved', 'B');
  expect(notifyMock).not.toHaveBeenCalled();
  expect(deviceIds()).toEqual(['A']);

  const steps: unknown[] = [];
  notifyMock.mockImplementation((...[name]) => void steps.push(name, deviceIds()));
  deviceEventEmitter.on('disconnected', (id) => steps.push(id, deviceIds()));
  deviceEventEmitter.emit('deviceRemoved', 'A');
  expect(steps).toEqual(['CurrentDeviceRemovedNotice', ['A'], 'A', ['A']]);
  expect(deviceIds()).toEqual([]);
});

it('does not follow later changes that a driver makes to its own record', () => {
  const record = { deviceId: 'C', state: { batteryLevel: 80 } } as DeviceRecord;
  deviceEventEmitter.emit('deviceLoaded', record);
  record.state.batteryLevel = 10;
  expect(appStore.getters.getDevices[0]?.state).toEqual({ batteryLevel: 80 });
});

it('forwards a notice of a driver under the name that the driver gives', () => {
  const payload = { success: true, errorCode: '' };
  deviceEventEmitter.emit('deviceEventForward', {
    eventName: 'ProfileClipboardExportResult',
    deviceId: 'A',
    payload,
  });
  expect(notifyMock).toHaveBeenCalledWith('ProfileClipboardExportResult', { deviceId: 'A', payload });
});

it('forwards events of both channels', () => {
  deviceEventEmitter.emit('promptMsg', 'SyncedFromDevice');
  deviceEventEmitter.emit('reportRateSwitchSuccess');
  mainEventBus.emit('UDiskUpgradeFinished', { ret: true });
  expect(notifyMock.mock.calls).toEqual([
    ['PromptNotice', 'SyncedFromDevice'],
    ['ReportRateSwitchedNotice', true],
    ['UpgradeFinishedNotice', { ret: true }],
  ]);
});
