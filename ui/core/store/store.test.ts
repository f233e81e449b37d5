// @vitest-environment happy-dom
import { beforeAll, expect, it, vi } from 'vitest';
import { nextTick, reactive, ref, watch } from 'vue';
import type { MutationMessage } from '#common/store/mutations.ts';
import { defaultState } from '#common/store/state.ts';
import { connectStore, store } from './store.ts';

const { bridge } = vi.hoisted(() => ({ bridge: { send: vi.fn(), ask: vi.fn(), on: vi.fn() } }));
vi.mock('../platform.ts', () => ({ bridge }));

/** Calls the page's listener for mutations, which the main side sends after each change. */
const receiveMutation = (mutation: string, payload?: unknown): void => {
  const listener = bridge.on.mock.lastCall?.[1] as ((change: MutationMessage) => void) | undefined;
  listener?.({ mutation, payload });
};

beforeAll(async () => {
  const state = defaultState();
  state.AppModel.appVersion = '1.2.3';
  // A mutation can arrive together with the state, before `connectStore` goes on.
  bridge.ask.mockImplementationOnce(async () => {
    receiveMutation('SET_PAGETITLE', 'early');
    return state;
  });
  await connectStore();
});

it('shows views the main side’s state, and every change inside a device record', async () => {
  expect(store.getters.getAppVersion).toBe('1.2.3');
  expect(store.getters.PageTitle).toBe('early');
  const listener = vi.fn();
  watch(() => (store.getters.getCurrentProfile as { ProfileName?: string }).ProfileName, listener);

  const profile = { ProfileName: 'First' };
  receiveMutation('UPDATE_DEVICE_APPMODEL', { deviceId: 'A', currentProfileIndex: 1, profile1: profile });
  receiveMutation('SET_CURRENT_DEVICEID_APPMODEL', 'A');
  await nextTick();
  receiveMutation('UPDATE_PROFILE_PROPERTIES', {
    deviceId: 'A',
    profileIndex: 1,
    payload: { ProfileName: 'Second' },
  });
  await nextTick();
  expect(listener.mock.calls.map(([name]) => name)).toEqual(['First', 'Second']);
});

it('can’t be changed directly, and sends actions as plain data', async () => {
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

it('shows the player’s changes at once, and keeps them when mutations from earlier changes arrive', async () => {
  const answers: (() => void)[] = [];
  bridge.ask.mockImplementation(() => new Promise<void>((resolve) => answers.push(resolve)));
  const toggle = () => store.set('setTryGripMotor', !store.getters.getTryGripMotor);
  const wasOn = store.getters.getTryGripMotor;
  toggle();
  toggle();
  receiveMutation('SET_TRYGRIPMOTOR', !wasOn);
  expect(store.getters.getTryGripMotor).toBe(wasOn);
  expect(bridge.send.mock.calls.slice(-2).map(([, { payload }]) => payload)).toEqual([!wasOn, wasOn]);
  receiveMutation('SET_TRYGRIPMOTOR', wasOn);
  for (const answer of answers) answer();
  await new Promise((resolve) => setTimeout(resolve));
  receiveMutation('SET_TRYGRIPMOTOR', !wasOn);
  expect(store.getters.getTryGripMotor).toBe(!wasOn);
});
