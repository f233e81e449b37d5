import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import type { DeviceRecord } from '#common/records/device.ts';
import type { AnyGamepadState, GamepadState } from '#common/records/gamepad.ts';
import { appStore } from '../store/app-store.ts';
import { deviceEventEmitter, mainEventBus } from '../events/event-channels.ts';
import { tellPage } from './page-channel.ts';
import { startWindowBridge } from './page-notices.ts';

vi.mock('./page-channel.ts', () => ({ tellPage: vi.fn() }));

const sendMessage = vi.mocked(tellPage);
const deviceIds = (): string[] => appStore.getters.getDevices.map(({ deviceId }) => deviceId);

beforeAll(startWindowBridge);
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
  const state = { ls: { x: 0, y: 0 }, rs: { x: 0, y: 0 }, LeftTrigger: 0, RightTrigger: 0 };
  deviceEventEmitter.emit('promptMsg', 'SyncedFromDevice');
  deviceEventEmitter.emit('reportRateSwitchSuccess');
  mainEventBus.emit('UDiskUpgradeFinished', { ret: true });
  mainEventBus.emit('gamepadStateChanged', 'A', state, state);
  expect(sendMessage.mock.calls).toEqual([
    ['PromptNotice', 'SyncedFromDevice'],
    ['ReportRateSwitchedNotice', true],
    ['UpgradeFinishedNotice', { ret: true }],
    ['GamepadStateNotice', { path: 'A', oldState: state, newState: state }],
  ]);
});

it('tells how a controller is held now and then, and otherwise what changes', () => {
  const clock = vi.spyOn(performance, 'now').mockReturnValue(0);
  const sticks = { ls: { x: 0, y: 0 }, rs: { x: 0, y: 0 }, LeftTrigger: 0, RightTrigger: 0 };
  const rest = { ...sticks, CRO: true, CIR: false };
  const told = (oldState: AnyGamepadState, newState: AnyGamepadState): unknown => {
    mainEventBus.emit('gamepadStateChanged', 'A', oldState, newState);
    return sendMessage.mock.lastCall;
  };
  expect(told(rest, rest)).toEqual(['GamepadStateNotice', { path: 'A', oldState: rest, newState: rest }]);

  expect(told(rest, { ...rest, LeftTrigger: 9, CIR: true })).toEqual([
    'GamepadStateNotice',
    { path: 'A', oldState: { ...sticks, CIR: false }, newState: { ...sticks, LeftTrigger: 9, CIR: true } },
  ]);
  const both = (Mapped: GamepadState) => ({ Mapped, Original: rest });
  expect(told(both(rest), both({ ...rest, CRO: false }))).toEqual([
    'GamepadStateNotice',
    {
      path: 'A',
      oldState: { Mapped: { ...sticks, CRO: true }, Original: sticks },
      newState: { Mapped: { ...sticks, CRO: false }, Original: sticks },
    },
  ]);

  clock.mockReturnValue(1001);
  const moved = { ...rest, RightTrigger: 1 };
  expect(told(rest, moved)).toEqual(['GamepadStateNotice', { path: 'A', oldState: rest, newState: moved }]);
  clock.mockRestore();
});
