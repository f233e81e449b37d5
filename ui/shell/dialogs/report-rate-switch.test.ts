// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest';
import { effectScope } from 'vue';
import type { DeviceRecord } from '#common/records/device.ts';
import { defaultState } from '#common/store/state.ts';
import { Bus } from '#ui/core/messages/buses.ts';
import { connectStore } from '#ui/core/store/store.ts';
import { useReportRateSwitch } from './report-rate-switch.ts';

const { bridge } = vi.hoisted(() => ({ bridge: { send: vi.fn(), ask: vi.fn(), on: vi.fn() } }));
vi.mock('#ui/core/platform.ts', () => ({ bridge }));

const { AppModel } = defaultState();
const profile1 = { BasicInfo: { extend: { reportRate: 2 } } };
const device = {
  deviceId: 'A',
  productType: 'Z9CE',
  currentProfileIndex: 1,
  profile1,
} as unknown as DeviceRecord;
bridge.ask.mockResolvedValue({ AppModel: { ...AppModel, Devices: [device], CurrentDeviceId: 'A' } });
await connectStore();

const { step, requiresConfirm, confirm, close } = effectScope().run(useReportRateSwitch)!;
const sendNotice = (notice: string, payload?: object): void =>
  bridge.on.mock.calls.find(([name]) => name === notice)![1](payload);
const mutate = (mutation: string, payload: unknown): void =>
  sendNotice('StoreMutationNotice', { mutation, payload });
/** A controller connects and is read. These models then always send the notice, also without a switch. */
function load(deviceId: string, productType = device.productType): void {
  mutate('ADD_LOADING_DEVICE', { deviceId, productType });
  sendNotice('ReportRateSwitchedNotice');
}
const requestSwitch = (requireConfirm?: boolean): void =>
  void Bus.emit('showReportRateDialog', { reportRate: 5, requireConfirm });

const actions = {
  ask: () => requestSwitch(),
  start: () => requestSwitch(false),
  confirm,
  close,
  restart: () => sendNotice('usbModeChanged', { deviceId: 'A' }),
  leave: () => mutate('REMOVE_DEVICEID_BY_ID_APPMODEL', 'A'),
  return: () => {
    mutate('UPDATE_DEVICE_APPMODEL', device);
    mutate('SET_CURRENT_DEVICEID_APPMODEL', 'A');
  },
  load: () => load('A'),
  'load elsewhere': () => load('A at high speed'),
  'load another': () => load('B', 'W4_8K'),
  '1.5 s': () => vi.advanceTimersByTime(1500),
  '5 s': () => vi.advanceTimersByTime(5000),
};

beforeEach(() => {
  vi.useFakeTimers();
  close();
  for (const id of ['A at high speed', 'B']) mutate('REMOVE_LOADING_DEVICE', id);
  actions.return();
  bridge.send.mockClear();
});

it.each<[string, string, number]>([
  [
    'ask, load another, confirm, confirm, restart, leave, load, 1.5 s',
    'asking asking switching switching switching switching switched -',
    1,
  ],
  ['start, 5 s, leave, load, 1.5 s', 'switching failed failed switched -', 1],
  ['start, leave, load elsewhere, 1.5 s', 'switching switching switched -', 1],
  // The controller has refused to restart, or has not returned yet.
  ['start, load another, 5 s', 'switching switching failed', 1],
  ['start, leave, load another, 5 s', 'switching switching switching failed', 1],
  ['ask, confirm, 5 s, 1.5 s', 'asking switching failed -', 1],
  ['ask, close, load', 'asking - -', 0],
  ['ask, leave, return, confirm', 'asking - - -', 0],
  ['start, leave, load, return, 1.5 s', 'switching switching switched switched -', 1],
  // The controller has started the switch by itself, so nothing is written.
  ['load another, restart, restart, leave, load, 1.5 s', '- switching switching switching switched -', 0],
])('%s', (actionNames, expectedSteps, writes) => {
  const shownSteps = actionNames.split(', ').map((name) => {
    actions[name as keyof typeof actions]();
    return step.value ?? '-';
  });
  expect(shownSteps.join(' ')).toBe(expectedSteps);
  expect(bridge.send).toHaveBeenCalledTimes(writes);
});

it('writes the new rate to the current controller', () => {
  requestSwitch(false);
  expect(requiresConfirm.value).toBe(false);
  vi.advanceTimersByTime(300);
  expect(bridge.send).toHaveBeenCalledExactlyOnceWith('ProfileSectionRequest', {
    deviceId: 'A',
    profileIndex: 1,
    properties: { BasicInfo: { extend: { reportRate: 5 } } },
  });
});
