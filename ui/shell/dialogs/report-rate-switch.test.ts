import { beforeEach, expect, it, vi } from 'vitest';
import { effectScope } from 'vue';
import { Bus } from '#ui/core/messages/buses.ts';
import { reportRateSwitch } from './report-rate-switch.ts';

const { bridge, device } = vi.hoisted(() => ({
  bridge: { send: vi.fn(), on: vi.fn() },
  device: { deviceId: 'A', currentProfileIndex: 1 },
}));
vi.mock('#ui/core/platform.ts', () => ({ bridge }));
vi.mock('#ui/core/store/store.ts', () => ({
  store: { getters: { getCurrentDevice: device }, state: { AppModel: { Devices: [device] } } },
}));

const { step, requiresConfirm, confirm, close } = effectScope().run(reportRateSwitch)!;
const tell = (notice: string): void => bridge.on.mock.calls.find(([name]) => name === notice)![1]();
const ask = (requireConfirm?: boolean): void =>
  void Bus.emit('showReportRateDialog', { reportRate: 5, requireConfirm });

const actions = {
  ask: () => ask(),
  start: () => ask(false),
  confirm,
  close,
  restart: () => tell('usbModeChanged'),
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
    propertyName: 'BasicInfo',
    propertyValue: { extend: { reportRate: 5 } },
  });
});
