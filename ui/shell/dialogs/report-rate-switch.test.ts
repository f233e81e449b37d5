import { beforeEach, expect, it, vi } from 'vitest';
import { effectScope } from 'vue';
import type { DeviceRecord } from '#common/records/device.ts';
import { defaultState } from '#common/store/state.ts';
import { Bus } from '#ui/core/messages/buses.ts';
import { connectStore } from '#ui/core/store/store.ts';
import { reportRateSwitch } from './report-rate-switch.ts';

const { bridge } = vi.hoisted(() => ({ bridge: { send: vi.fn(), ask: vi.fn(), on: vi.fn() } }));
vi.mock('#ui/core/platform.ts', () => ({ bridge }));

const { AppModel } = defaultState();
const profile1 = { BasicInfo: { extend: { reportRate: 2 } } };
const device = { deviceId: 'A', currentProfileIndex: 1, profile1 } as unknown as DeviceRecord;
bridge.ask.mockResolvedValue({ AppModel: { ...AppModel, Devices: [device], CurrentDeviceId: 'A' } });
await connectStore();

const { step, requiresConfirm, confirm, close } = effectScope().run(reportRateSwitch)!;
const tell = (notice: string, payload?: object): void =>
  bridge.on.mock.calls.find(([name]) => name === notice)![1](payload);
const open = (deviceId: string | null): void =>
  tell('StoreMutationNotice', { mutation: 'SET_CURRENT_DEVICEID_APPMODEL', payload: deviceId });
const ask = (requireConfirm?: boolean): void =>
  void Bus.emit('showReportRateDialog', { reportRate: 5, requireConfirm });

const actions = {
  ask: () => ask(),
  start: () => ask(false),
  confirm,
  close,
  restart: () => tell('usbModeChanged'),
  leave: () => open(null),
  return: () => open('A'),
  load: () => tell('ReportRateSwitchedNotice'),
  '1.5 s': () => vi.advanceTimersByTime(1500),
  '5 s': () => vi.advanceTimersByTime(5000),
};

beforeEach(() => {
  vi.useFakeTimers();
  close();
  bridge.send.mockClear();
});

it.each<[string, string, number]>([
  [
    'ask, load, confirm, confirm, restart, load, 1.5 s',
    'asking asking switching switching switching switched -',
    1,
  ],
  ['start, 5 s, load, 1.5 s', 'switching failed switched -', 1],
  ['ask, confirm, 5 s, 1.5 s', 'asking switching failed -', 1],
  ['ask, close, load', 'asking - -', 0],
  ['ask, leave, return, confirm', 'asking - - -', 0],
  ['start, leave, return, load, 1.5 s', 'switching switching switching switched -', 1],
  // The controller has begun by itself: nothing is written.
  ['load, restart, restart, load, 1.5 s', '- switching switching switched -', 0],
])('%s', (done, steps, writes) => {
  const seen = done.split(', ').map((name) => {
    actions[name as keyof typeof actions]();
    return step.value ?? '-';
  });
  expect(seen.join(' ')).toBe(steps);
  expect(bridge.send).toHaveBeenCalledTimes(writes);
});

it('writes the new rate to the current controller', () => {
  ask(false);
  expect(requiresConfirm.value).toBe(false);
  vi.advanceTimersByTime(300);
  expect(bridge.send).toHaveBeenCalledExactlyOnceWith('ProfileSectionRequest', {
    deviceId: 'A',
    profileIndex: 1,
    properties: { BasicInfo: { extend: { reportRate: 5 } } },
  });
});
