// @vitest-environment happy-dom
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { effectScope } from 'vue';
import type { Slot } from '#common/records/profile.ts';
import type { PlainObject } from '#common/plain-data.ts';
import type { MutationMessage, MutationName } from '#common/store/mutations.ts';
import { defaultState } from '#common/store/state.ts';
import { Bus } from '../messages/buses.ts';
import { rendererIpc } from '../messages/renderer-ipc.ts';
import { saveSetting } from '../messages/save-edits.ts';
import type { ProfilePath } from '../store/edits.ts';
import { connectStore } from '../store/store.ts';
import { showMember } from './member.ts';
import { inRange } from './repair.ts';
import { useSection, type ProfileMember } from './use-section.ts';

const { bridge } = vi.hoisted(() => ({ bridge: { send: vi.fn(), ask: vi.fn(), on: vi.fn() } }));
vi.mock('../platform.ts', () => ({ bridge }));

/** Sends a mutation from the main side's store. */
function mutate(mutation: MutationName, payload: unknown): void {
  const [, listener] = bridge.on.mock.calls.findLast(([name]) => name === 'StoreMutationNotice')!;
  (listener as (change: MutationMessage) => void)({ mutation, payload });
}
/** The controller has changed a profile, or accepted an edit. */
const updateProfile = (payload: PlainObject, profileIndex: Slot = 1): void =>
  mutate('UPDATE_PROFILE_PROPERTIES', { deviceId: 'A', profileIndex, payload });
const switchSlot = (profileIndex: Slot): void =>
  mutate('SET_DEVICEID_PROFILEINDEX_APPMODEL', { deviceId: 'A', profileIndex });

const motor = (left: number, right: number) => ({ BasicInfo: { motor: { left, right } } });
const motors: ProfileMember<{ left: number; right: number }> = {
  path: 'BasicInfo.motor',
  defaultValue: { left: 0, right: 0 },
};

function mountView<Values extends object>(...args: Parameters<typeof useSection<Values>>) {
  const scope = effectScope();
  onTestFinished(() => scope.stop());
  return { ...scope.run(() => useSection<Values>(...args))!, unmount: () => scope.stop() };
}

/** The edits that were sent: each with its controller and slot, such as "A1". */
const savedEdits = () =>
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
    mutate('UPDATE_DEVICE_APPMODEL', { deviceId, ...structuredClone(profiles) });
  mutate('SET_CURRENT_DEVICEID_APPMODEL', 'A');
  return async () => void (await vi.runAllTimersAsync());
});

it('shows an edit in all views until the store has settled it, and saves only the edited field', async () => {
  const [page, tile] = [mountView({ motors }), mountView({ motors })];
  for (const left of [2, 3, 4]) {
    page.change({ motors: { left } });
    vi.advanceTimersByTime(299);
  }
  expect(tile.values.motors).toEqual({ left: 4, right: 1 });
  updateProfile(motor(5, 6));
  page.unmount();
  expect(mountView({ motors }).values.motors).toEqual({ left: 4, right: 6 });
  expect(savedEdits()).toEqual([]);

  vi.advanceTimersByTime(1);
  expect(savedEdits()).toEqual([['A1', { BasicInfo: { motor: { left: 4 } } }]]);
  tile.change({ motors: { right: 7 } });
  expect(tile.values.motors).toEqual({ left: 4, right: 7 });
  // The store has settled the first edit without applying it, as the driver has refused it.
  await vi.advanceTimersByTimeAsync(0);
  expect(tile.values.motors).toEqual({ left: 5, right: 7 });
});

it('saves an edit to the device and the slot that were open when it was made', () => {
  const { values, change } = mountView({ motors });
  change({ motors: { left: 8 } });
  switchSlot(2);
  expect(values.motors).toEqual({ left: 2, right: 2 });
  change({ motors: { left: 9 } });
  mutate('SET_CURRENT_DEVICEID_APPMODEL', 'B');
  change({ motors: { right: 7 } });
  for (const slot of [1, 2] as const)
    saveSetting({ deviceId: 'B', slot }, 'BasicInfo.motor.left' as ProfilePath, slot);
  vi.runAllTimers();
  expect(savedEdits()).toEqual([
    ['A1', { BasicInfo: { motor: { left: 8 } } }],
    ['A2', { BasicInfo: { motor: { left: 9 } } }],
    ['B1', motor(1, 7)],
    ['B2', { BasicInfo: { motor: { left: 2 } } }],
  ]);
});

it('edits the slot that was chosen last, although the main side still reports earlier ones', async () => {
  const answers: (() => void)[] = [];
  bridge.ask.mockImplementation(() => new Promise<void>((resolve) => answers.push(resolve)));
  const { values, change } = mountView({ motors });
  change({ motors: { left: 7 } });
  for (const profileIndex of [2, 1, 2] as const) {
    rendererIpc.openSlot({ deviceId: 'A', profileIndex });
    expect(values.motors.right).toBe(profileIndex);
  }
  switchSlot(2);
  switchSlot(1);
  change({ motors: { left: 8 } });
  expect(values.motors).toEqual({ left: 8, right: 2 });
  vi.runAllTimers();
  const edit = (left: number) => ({ BasicInfo: { motor: { left } } });
  expect(savedEdits()).toEqual([
    ['A1', edit(7)],
    ['A2', undefined],
    ['A1', undefined],
    ['A2', undefined],
    ['A2', edit(8)],
  ]);
  // The controller has not switched to the chosen slot.
  for (const answer of answers) answer();
  await vi.advanceTimersByTimeAsync(0);
  expect(values.motors).toEqual({ left: 1, right: 1 });
});

it('saves nothing that the profile does not have', () => {
  const screen = { path: 'Screen' as const, defaultValue: { colour: 'red', brightness: 50 } };
  const { values, change } = mountView({ motors, screen });
  change({ motors: { left: 3 }, screen: { brightness: 60 } });
  expect(values.screen).toEqual(screen.defaultValue);
  // The controller has not reported the brightness, and the view doesn't know the language.
  updateProfile({ Screen: { colour: 'blue', brightness: null, language: 1 } });
  change({ screen: { colour: 'green' } });
  vi.runAllTimers();
  expect(savedEdits()).toEqual([['A1', { BasicInfo: { motor: { left: 3 } }, Screen: { colour: 'green' } }]]);

  // The values stay as they are while the page fades out.
  const lastValues = values.motors;
  bridge.send.mockClear();
  mutate('REMOVE_DEVICEID_BY_ID_APPMODEL', 'A');
  change({ motors: { left: 4 } });
  vi.runAllTimers();
  expect(values.motors).toEqual(lastValues);
  expect(bridge.send).not.toHaveBeenCalled();
});

it('saves edits of a section that the controller has not reported, but no default values with them', () => {
  mutate('UPDATE_DEVICE_APPMODEL', { deviceId: 'A', currentProfileIndex: 1, profile1: { Screen: null } });
  const { values, change } = mountView({
    screen: { path: 'Screen', defaultValue: { colour: 'red', brightness: 50 } },
    rate: { path: 'GlobalSetting.reportRate', defaultValue: 1000 },
  });
  change({ screen: { brightness: 60 }, rate: 500 });
  vi.runAllTimers();
  expect(values.screen).toEqual({ colour: 'red', brightness: 50 });
  expect(savedEdits()).toEqual([['A1', { Screen: { brightness: 60 } }]]);
});

it('knows whether the controller has reported a member', () => {
  const address = { deviceId: 'A', slot: 1 } as const;
  const isReported = (path: ProfilePath, defaultValue: unknown) =>
    showMember({ path, defaultValue }, () => address).isReported.value;
  const profile1 = {
    KeyProfiles: { L2: { key: { mapKeys: [] } } },
    ...motor(1, 1),
    Screen: null,
    Light: { color: {} },
  };
  mutate('UPDATE_DEVICE_APPMODEL', { deviceId: 'A', currentProfileIndex: 1, profile1 });
  expect([
    isReported('KeyProfiles.L2', { deadzone: {}, curve: {} }),
    isReported('KeyProfiles.L2.key', { turbo: 0, mapKeys: [] }),
    isReported('BasicInfo.motor' as ProfilePath, { left: 0 }),
    isReported('Screen.brightness', 50),
    // The store holds an empty object for a part that the controller has not reported.
    isReported('Light.color' as ProfilePath, { h: 0 }),
    isReported('GlobalSetting.reportRate', 1000),
  ]).toEqual([false, true, true, false, false, undefined]);
});

it('edits the open slot in a profile that holds all slots', () => {
  const light: ProfileMember<object> = {
    path: (slot) => `Light.Animation${slot as 1}`,
    defaultValue: { speed: 0 },
  };
  updateProfile({ Light: { Animation1: { speed: 1 }, Animation2: { speed: 2 } } }, 'Light');
  const { values, change } = mountView({ light }, { slot: 'Light' });
  change({ light: { speed: 5 } });
  switchSlot(2);
  expect(values.light).toEqual({ speed: 2 });
  change({ light: { speed: 6 } });
  vi.runAllTimers();
  expect(savedEdits()).toEqual([
    ['ALight', { Light: { Animation1: { speed: 5 }, Animation2: { speed: 6 } } }],
  ]);
});

it('corrects invalid values from the controller, and saves the corrections with the next edit', () => {
  const corrected: typeof motors = { ...motors, rules: { right: inRange({ min: 0, max: 4 }) } };
  updateProfile(motor(3, 9));
  const { values, change } = mountView({ corrected });
  Bus.emit('RequireSync');
  vi.runAllTimers();
  expect(values.corrected).toEqual({ left: 3, right: 4 });
  expect(savedEdits()).toEqual([]);
  change({ corrected: { left: 2 } });
  vi.runAllTimers();
  expect(savedEdits()).toEqual([['A1', motor(2, 4)]]);
});

it('lets every view reset its own sections', () => {
  mountView({ motors }, { reset: 'Motors' });
  mountView({ motors }, { reset: ['Mapping', 'DPad'] });
  const pendingResults: [] = [];
  Bus.emit('ResetPageSetting', { pendingResults });
  expect(pendingResults).toHaveLength(2);
  expect(bridge.ask.mock.calls.slice(-2).map(([, { type }]) => type)).toEqual([
    ['Mapping', 'DPad'],
    ['Motors'],
  ]);
});
