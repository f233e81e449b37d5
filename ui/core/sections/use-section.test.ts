// @vitest-environment happy-dom
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { effectScope } from 'vue';
import type { Slot } from '#common/records/profile.ts';
import type { PlainRecord } from '#common/plain-data.ts';
import type { AnyMutation, MutationName } from '#common/store/mutations.ts';
import { defaultState } from '#common/store/state.ts';
import { Bus } from '../messages/buses.ts';
import { rendererIpc } from '../messages/renderer-ipc.ts';
import { saveMember } from '../messages/save-edits.ts';
import type { ProfileWay } from '../store/edits.ts';
import { connectStore } from '../store/store.ts';
import { showMember } from './member.ts';
import { inRange } from './repair.ts';
import { useSection, type Member } from './use-section.ts';

const { bridge } = vi.hoisted(() => ({ bridge: { send: vi.fn(), ask: vi.fn(), on: vi.fn() } }));
vi.mock('../platform.ts', () => ({ bridge }));

function tell(mutation: MutationName, payload: unknown): void {
  const [, take] = bridge.on.mock.calls.findLast(([name]) => name === 'StoreMutationNotice')!;
  (take as (change: AnyMutation) => void)({ mutation, payload });
}
/** The controller changes a profile, or has taken a save. */
const hold = (payload: PlainRecord, profileIndex: Slot = 1): void =>
  tell('UPDATE_PROFILE_PROPERTIES', { deviceId: 'A', profileIndex, payload });
const openSlot = (profileIndex: Slot): void =>
  tell('SET_DEVICEID_PROFILEINDEX_APPMODEL', { deviceId: 'A', profileIndex });

const motor = (left: number, right: number) => ({ BasicInfo: { motor: { left, right } } });
const motors: Member<{ left: number; right: number }> = {
  at: 'BasicInfo.motor',
  otherwise: { left: 0, right: 0 },
};

function view<Values extends object>(...args: Parameters<typeof useSection<Values>>) {
  const scope = effectScope();
  onTestFinished(() => scope.stop());
  return { ...scope.run(() => useSection<Values>(...args))!, leave: () => scope.stop() };
}

/** Which profiles were saved, and what of them. */
const saved = () =>
  bridge.send.mock.calls.map(([, { deviceId, profileIndex, properties }]) => [
    deviceId + profileIndex,
    properties,
  ]);

beforeEach(async () => {
  vi.useFakeTimers();
  vi.resetAllMocks();
  bridge.ask.mockImplementation(async (name) => name === 'StoreConnectRequest' && defaultState());
  await connectStore();
  const profiles = { currentProfileIndex: 1, profile1: motor(1, 1), profile2: motor(2, 2) };
  for (const deviceId of ['A', 'B'])
    tell('UPDATE_DEVICE_APPMODEL', { deviceId, ...structuredClone(profiles) });
  tell('SET_CURRENT_DEVICEID_APPMODEL', 'A');
  return async () => void (await vi.runAllTimersAsync());
});

it('shows an edit in all views until the store has answered, and saves nothing else with it', async () => {
  const [page, tile] = [view({ motors }), view({ motors })];
  for (const left of [2, 3, 4]) {
    page.change({ motors: { left } });
    vi.advanceTimersByTime(299);
  }
  expect(tile.values.motors).toEqual({ left: 4, right: 1 });
  hold(motor(5, 6));
  page.leave();
  expect(view({ motors }).values.motors).toEqual({ left: 4, right: 6 });
  expect(saved()).toEqual([]);

  vi.advanceTimersByTime(1);
  expect(saved()).toEqual([['A1', { BasicInfo: { motor: { left: 4 } } }]]);
  tile.change({ motors: { right: 7 } });
  expect(tile.values.motors).toEqual({ left: 4, right: 7 });
  // The driver has refused the first edit.
  await vi.advanceTimersByTimeAsync(0);
  expect(tile.values.motors).toEqual({ left: 5, right: 7 });
});

it('keeps an edit with the device and the slot where it was made', () => {
  const { values, change } = view({ motors });
  change({ motors: { left: 8 } });
  openSlot(2);
  expect(values.motors).toEqual({ left: 2, right: 2 });
  change({ motors: { left: 9 } });
  tell('SET_CURRENT_DEVICEID_APPMODEL', 'B');
  change({ motors: { right: 7 } });
  for (const slot of [1, 2] as const)
    saveMember({ deviceId: 'B', slot }, 'BasicInfo.motor.left' as ProfileWay, slot);
  vi.runAllTimers();
  expect(saved()).toEqual([
    ['A1', { BasicInfo: { motor: { left: 8 } } }],
    ['A2', { BasicInfo: { motor: { left: 9 } } }],
    ['B1', motor(1, 7)],
    ['B2', { BasicInfo: { motor: { left: 2 } } }],
  ]);
});

it('edits the slot that was chosen last, though the main side still tells of those before it', async () => {
  const answers: (() => void)[] = [];
  bridge.ask.mockImplementation(() => new Promise<void>((resolve) => answers.push(resolve)));
  const { values, change } = view({ motors });
  change({ motors: { left: 7 } });
  for (const profileIndex of [2, 1, 2] as const) {
    rendererIpc.openSlot({ deviceId: 'A', profileIndex });
    expect(values.motors.right).toBe(profileIndex);
  }
  openSlot(2);
  openSlot(1);
  change({ motors: { left: 8 } });
  expect(values.motors).toEqual({ left: 8, right: 2 });
  vi.runAllTimers();
  const edit = (left: number) => ({ BasicInfo: { motor: { left } } });
  expect(saved()).toEqual([
    ['A1', edit(7)],
    ['A2', undefined],
    ['A1', undefined],
    ['A2', undefined],
    ['A2', edit(8)],
  ]);
  // The controller has not gone there.
  for (const answer of answers) answer();
  await vi.advanceTimersByTimeAsync(0);
  expect(values.motors).toEqual({ left: 1, right: 1 });
});

it('saves nothing that the profile does not hold', () => {
  const screen = { at: 'Screen' as const, otherwise: { colour: 'red', brightness: 50 } };
  const { values, change } = view({ motors, screen });
  change({ motors: { left: 3 }, screen: { brightness: 60 } });
  expect(values.screen).toEqual(screen.otherwise);
  // The brightness could not be read, and there is a field that the view does not know.
  hold({ Screen: { colour: 'blue', brightness: null, language: 1 } });
  change({ screen: { colour: 'green' } });
  vi.runAllTimers();
  expect(saved()).toEqual([['A1', { BasicInfo: { motor: { left: 3 } }, Screen: { colour: 'green' } }]]);

  // It stays as it was while the page fades out.
  const before = values.motors;
  bridge.send.mockClear();
  tell('REMOVE_DEVICEID_BY_ID_APPMODEL', 'A');
  change({ motors: { left: 4 } });
  vi.runAllTimers();
  expect(values.motors).toEqual(before);
  expect(bridge.send).not.toHaveBeenCalled();
});

it('saves what is set in a section of which the controller has told nothing, and none of what it shows instead', () => {
  tell('UPDATE_DEVICE_APPMODEL', { deviceId: 'A', currentProfileIndex: 1, profile1: { Screen: null } });
  const { values, change } = view({
    screen: { at: 'Screen', otherwise: { colour: 'red', brightness: 50 } },
    rate: { at: 'GlobalSetting.reportRate', otherwise: 1000 },
  });
  change({ screen: { brightness: 60 }, rate: 500 });
  vi.runAllTimers();
  expect(values.screen).toEqual({ colour: 'red', brightness: 50 });
  expect(saved()).toEqual([['A1', { Screen: { brightness: 60 } }]]);
});

it('knows what a controller has told of a member, and what it has not', () => {
  const place = { deviceId: 'A', slot: 1 } as const;
  const told = (at: ProfileWay, otherwise: unknown) =>
    showMember({ at, otherwise }, () => place).isTold.value;
  const profile1 = {
    KeyProfiles: { L2: { key: { mapKeys: [] } } },
    ...motor(1, 1),
    Screen: null,
    Light: { color: {} },
  };
  tell('UPDATE_DEVICE_APPMODEL', { deviceId: 'A', currentProfileIndex: 1, profile1 });
  expect([
    told('KeyProfiles.L2', { deadzone: {}, curve: {} }),
    told('KeyProfiles.L2.key', { turbo: 0, mapKeys: [] }),
    told('BasicInfo.motor' as ProfileWay, { left: 0 }),
    told('Screen.brightness', 50),
    // The store keeps a part that is null like this.
    told('Light.color' as ProfileWay, { h: 0 }),
    told('GlobalSetting.reportRate', 1000),
  ]).toEqual([false, true, true, false, false, undefined]);
});

it('finds what the slots have in one common profile', () => {
  const light: Member<object> = { at: (slot) => `Light.Animation${slot as 1}`, otherwise: { speed: 0 } };
  hold({ Light: { Animation1: { speed: 1 }, Animation2: { speed: 2 } } }, 'Light');
  const { values, change } = view({ light }, { profile: 'Light' });
  change({ light: { speed: 5 } });
  openSlot(2);
  expect(values.light).toEqual({ speed: 2 });
  change({ light: { speed: 6 } });
  vi.runAllTimers();
  expect(saved()).toEqual([['ALight', { Light: { Animation1: { speed: 5 }, Animation2: { speed: 6 } } }]]);
});

it('makes sense of what a controller gives, and saves that with the next edit', () => {
  const sensible: typeof motors = { ...motors, rules: { right: inRange({ min: 0, max: 4 }) } };
  hold(motor(3, 9));
  const { values, change } = view({ sensible });
  Bus.emit('RequireSync');
  vi.runAllTimers();
  expect(values.sensible).toEqual({ left: 3, right: 4 });
  expect(saved()).toEqual([]);
  change({ sensible: { left: 2 } });
  vi.runAllTimers();
  expect(saved()).toEqual([['A1', motor(2, 4)]]);
});

it('lets every view reset its part', () => {
  view({ motors }, { reset: 'Motors' });
  view({ motors }, { reset: ['Mapping', 'DPad'] });
  const answers: [] = [];
  Bus.emit('ResetPageSetting', { answers });
  expect(answers).toHaveLength(2);
  expect(bridge.ask.mock.calls.slice(-2).map(([, { type }]) => type)).toEqual([
    ['Mapping', 'DPad'],
    ['Motors'],
  ]);
});
