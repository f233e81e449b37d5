// @vitest-environment happy-dom
import { beforeAll, expect, it, vi } from 'vitest';
import { nextTick, reactive, ref, watch } from 'vue';
import type { AnyMutation } from '#common/store/mutations.ts';
import { defaultState } from '#common/store/state.ts';
import { connectStore, store } from './store.ts';

const { bridge } = vi.hoisted(() => ({ bridge: { send: vi.fn(), ask: vi.fn(), on: vi.fn() } }));
vi.mock('../platform.ts', () => ({ bridge }));

/** What the main side sends after a change. */
const change = (mutation: string, payload?: unknown): void => {
  const listener = bridge.on.mock.lastCall?.[1] as ((change: AnyMutation) => void) | undefined;
  listener?.({ mutation, payload });
};

beforeAll(async () => {
  const state = defaultState();
  state.AppModel.appVersion = '1.2.3';
  // A change can arrive together with the state, before anything that waits for the state goes on.
  bridge.ask.mockImplementationOnce(async () => {
    change('SET_PAGETITLE', 'early');
    return state;
  });
  await connectStore();
});

it('shows views the main side’s state, and every change inside a device record', async () => {
  expect(store.getters.getAppVersion).toBe('1.2.3');
  expect(store.getters.PageTitle).toBe('early');
  const seen = vi.fn();
  watch(() => (store.getters.getCurrentProfile as { ProfileName?: string }).ProfileName, seen);

  const profile = { ProfileName: 'First' };
  change('UPDATE_DEVICE_APPMODEL', { deviceId: 'A', currentProfileIndex: 1, profile1: profile });
  change('SET_CURRENT_DEVICEID_APPMODEL', 'A');
  await nextTick();
  change('UPDATE_PROFILE_PROPERTIES', { deviceId: 'A', profileIndex: 1, payload: { ProfileName: 'Second' } });
  await nextTick();
  expect(seen.mock.calls.map(([name]) => name)).toEqual(['First', 'Second']);
});

it('changes nothing by itself, and sends wishes as plain data', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  store.state.AppModel.currentTheme = 'light';
  expect(store.getters.getCurrentTheme).toBe('dark');

  const colours = reactive(['#112233']);
  const update = { latestVersion: ref('2.0.0'), further: reactive([{ bytes: new Uint8Array([1]) }]) };
  store.dispatch('setCustomizeColors', colours);
  await store.dispatchPromise('setAppUpdateState', update as object);
  const sent = [bridge.send.mock.lastCall, bridge.ask.mock.lastCall];
  expect(structuredClone(sent)).toEqual([
    ['StoreDispatchRequest', { action: 'setCustomizeColors', payload: ['#112233'] }],
    [
      'StoreDispatchPromiseRequest',
      {
        action: 'setAppUpdateState',
        payload: { latestVersion: '2.0.0', further: [{ bytes: new Uint8Array([1]) }] },
      },
    ],
  ]);
});

it('shows what the player sets at once, whatever the main side still tells of what was set before', async () => {
  const answers: (() => void)[] = [];
  bridge.ask.mockImplementation(() => new Promise<void>((resolve) => answers.push(resolve)));
  const turn = () => store.set('setTryGripMotor', !store.getters.getTryGripMotor);
  const wasOn = store.getters.getTryGripMotor;
  turn();
  turn();
  change('SET_TRYGRIPMOTOR', !wasOn);
  expect(store.getters.getTryGripMotor).toBe(wasOn);
  expect(bridge.send.mock.calls.slice(-2).map(([, { payload }]) => payload)).toEqual([!wasOn, wasOn]);
  change('SET_TRYGRIPMOTOR', wasOn);
  for (const answer of answers) answer();
  await new Promise((resolve) => setTimeout(resolve));
  change('SET_TRYGRIPMOTOR', !wasOn);
  expect(store.getters.getTryGripMotor).toBe(!wasOn);
});
