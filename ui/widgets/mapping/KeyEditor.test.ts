// @vitest-environment happy-dom
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { createApp, nextTick } from 'vue';
import { describeMapping } from '#common/key-mapping.ts';
import type { MacroStep } from '#common/records/profile.ts';
import { defaultState } from '#common/store/state.ts';
import { Bus } from '#ui/core/messages/buses.ts';
import { connectStore } from '#ui/core/store/store.ts';
import { i18n } from '#ui/locales/i18n.ts';
import KeyEditor from './KeyEditor.vue';

const { bridge } = vi.hoisted(() => ({ bridge: { send: vi.fn(), ask: vi.fn(), on: vi.fn() } }));
vi.mock('#ui/core/platform.ts', () => ({ bridge }));

const macroOf = (...steps: MacroStep[]) => ({ isPressToTrigger: false, cycle: false, cycleTime: 0, steps });
/** By a controller that names a key as its own target where nobody mapped it. */
const held = (mapKeys: string[], macro = macroOf()) => {
  const key = { turbo: 0, toggleOnPress: false, ...describeMapping(mapKeys, macro, 'L1') };
  return { KeyProfiles: { L1: { key, macro } } };
};
const tell = (mutation: string, payload: object): void => {
  const [, take] = bridge.on.mock.calls.find(([name]) => name === 'StoreMutationNotice')!;
  take({ mutation, payload: { deviceId: 'A', ...payload } });
};
const hold = (payload: object): void => tell('UPDATE_PROFILE_PROPERTIES', { profileIndex: 1, payload });
const press = async (name: string) => {
  const controls = [...document.querySelectorAll<HTMLElement>('[tabindex="1"]')];
  controls
    .find((control) => (control.getAttribute('aria-label') ?? control.textContent.trim()) === name)!
    .click();
  await nextTick();
};

beforeEach(async () => {
  vi.useFakeTimers();
  await i18n.use('en_US');
  const device = {
    deviceId: 'A',
    productType: 'Z9Pro',
    currentProfileIndex: 1,
    state: {},
    features: {},
    MappingList: ['L1', 'CRO', 'CIR'],
    profile1: held(['L1']),
    profile2: held(['CRO']),
  };
  const state = defaultState();
  Object.assign(state.AppModel, { Devices: [device], CurrentDeviceId: 'A' });
  bridge.ask.mockResolvedValue(state);
  await connectStore();
  document.body.innerHTML = '<div id="app"></div>';
  const app = createApp(KeyEditor, { keyName: 'L1' });
  app.mount('#app');
  onTestFinished(() => app.unmount());
});

it.each([
  [
    ['CRO', 'CIR'],
    ['CRO', 'CIR'],
  ],
  [
    ['L1', 'CRO'],
    ['L1', 'CRO'],
  ],
  [['CRO', 'CRO', 'CIR'], ['CIR']],
])('maps a key that stood for itself by %j to %j', async (picks, expected) => {
  await press('Advanced Settings');
  await press('Map multiple buttons (up to 3)');
  for (const pick of picks) {
    await press(pick);
    vi.advanceTimersByTime(400);
    const { properties } = bridge.send.mock.lastCall![1];
    const { mapKeys } = properties.KeyProfiles.L1.key;
    hold(held(mapKeys?.length ? mapKeys : ['L1']));
    await nextTick();
  }
  expect(bridge.send.mock.lastCall![1].properties.KeyProfiles.L1.key.mapKeys).toEqual(expected);
});

it('stays with the macro of a key when that is cleared, and the controller then changes something else', async () => {
  hold(held([], macroOf({ key: 'CRO', hold: 100, delay: 0 })));
  Bus.emit('RequireSync');
  await nextTick();
  await press('Clear All');
  vi.advanceTimersByTime(400);
  hold(held(['L1']));
  Bus.emit('RequireSync');
  await nextTick();
  expect(document.body.textContent).toContain('Clear All');
});

it('maps a key to one target when the controller has changed its slot meanwhile', async () => {
  await press('Advanced Settings');
  await press('Map multiple buttons (up to 3)');
  tell('SET_DEVICEID_PROFILEINDEX_APPMODEL', { profileIndex: 2 });
  await nextTick();
  await press('CIR');
  vi.advanceTimersByTime(400);
  const { profileIndex, properties } = bridge.send.mock.lastCall![1];
  expect([profileIndex, properties.KeyProfiles.L1.key.mapKeys]).toEqual([2, ['CIR']]);
});
