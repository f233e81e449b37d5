import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { reactive } from 'vue';
import type { ProfileSlot } from '#common/records/profile.ts';
import type { ResetHolder } from './buses.ts';
import { rendererIpc } from './renderer-ipc.ts';

const { bridge, state } = vi.hoisted(() => ({
  bridge: { send: vi.fn(), ask: vi.fn(async () => ({ success: true })), on: vi.fn() },
  state: { AppModel: { Devices: [] as { deviceId: string; currentProfileIndex: ProfileSlot }[] } },
}));
vi.mock('../platform.ts', () => ({ bridge }));
vi.mock('../store/store.ts', () => ({ store: { state } }));

const openSlot = (deviceId: string, currentProfileIndex: ProfileSlot): void => {
  state.AppModel.Devices = [
    ...state.AppModel.Devices.filter((device) => device.deviceId !== deviceId),
    { deviceId, currentProfileIndex },
  ];
};
const saveSection = (propertyName: string, propertyValue: unknown, deviceId = 'A'): void =>
  rendererIpc.sendDebounced('ProfileSectionRequest', { deviceId, propertyName, propertyValue });
/** The values that have left, in their order. */
const left = (): unknown[] =>
  bridge.send.mock.calls.map(([name, payload]) => payload?.propertyValue ?? payload?.properties ?? name);

beforeEach(() => {
  vi.useFakeTimers();
  bridge.send.mockClear();
  openSlot('A', 1);
  openSlot('B', 1);
});
afterEach(() => vi.runAllTimers());

it('sends the last of a burst, as it is when it leaves', () => {
  const page = reactive({ Left: { deadzone: 1 } });
  for (const deadzone of [2, 3, 4]) {
    page.Left.deadzone = deadzone;
    saveSection('Sticks', page);
    vi.advanceTimersByTime(299);
  }
  expect(left()).toEqual([]);
  page.Left.deadzone = 5;
  vi.advanceTimersByTime(1);
  expect(left()).toEqual([{ Left: { deadzone: 5 } }]);
  expect(() => structuredClone(bridge.send.mock.lastCall)).not.toThrow();
});

describe('a save for another target', () => {
  it.each<[string, () => void]>([
    ['section', () => saveSection('Motion', 2)],
    ['device', () => saveSection('Sticks', 2, 'B')],
    ['part of the section', () => saveSection('Sticks', { Right: 2 })],
    [
      'slot',
      () => {
        openSlot('A', 2);
        saveSection('Sticks', { Left: 2 });
      },
    ],
    [
      'key',
      () =>
        rendererIpc.sendDebounced('KeyProfileRequest', { deviceId: 'A', keyName: 'CRO', model: {} as never }),
    ],
  ])('lets the waiting one leave first: %s', (_, save) => {
    saveSection('Sticks', { Left: 1 });
    save();
    expect(left()).toEqual([{ Left: 1 }]);
    vi.advanceTimersByTime(299);
    expect(bridge.send).toHaveBeenCalledTimes(1);
    vi.advanceTimersByTime(1);
    expect(bridge.send).toHaveBeenCalledTimes(2);
  });
});

it('names the slot of the edit when another one is open by then', () => {
  saveSection('Sticks', 1);
  openSlot('A', 3);
  vi.runAllTimers();
  saveSection('Sticks', 2);
  vi.runAllTimers();
  expect(bridge.send.mock.calls.map(([, payload]) => payload.profileIndex)).toEqual([1, undefined]);
});

it('sends only the last of several slots, after the edit before them', () => {
  saveSection('Sticks', 1);
  for (const profileIndex of [2, 3, 4] as const)
    rendererIpc.sendDebounced('ProfileSlotRequest', { profileIndex });
  vi.runAllTimers();
  expect(bridge.send.mock.calls.map(([name, payload]) => [name, payload.profileIndex])).toEqual([
    ['ProfileSectionRequest', undefined],
    ['ProfileSlotRequest', 4],
  ]);
});

it('lets the waiting save leave before what acts on the saved profile', () => {
  const afterwards: (() => void)[] = [
    () => rendererIpc.send('ProfileSlotRequest', { profileIndex: 2 }),
    () => rendererIpc.sendCommonReq('reqBackToLastProfile', 'A'),
    () => rendererIpc.sendCommonReq('reqExportProfileClipboard', 'A', {}),
  ];
  for (const act of afterwards) {
    bridge.send.mockClear();
    saveSection('Sticks', 1);
    act();
    expect(bridge.send).toHaveBeenCalledTimes(2);
    expect(left()[0]).toBe(1);
  }
});

it('hands the pending answer of a reset to whoever asked for it', async () => {
  const holder: ResetHolder = {};
  saveSection('Sticks', 1);
  rendererIpc.sendResetProfile(holder, 'A', { type: 'Sticks' });
  expect(left()).toEqual([1]);
  expect(bridge.ask).toHaveBeenCalledWith('ProfileResetWithResultRequest', { deviceId: 'A', type: 'Sticks' });
  await expect(holder.promise).resolves.toEqual({ success: true });
});
