// @vitest-environment happy-dom
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { createApp, nextTick } from 'vue';
import { describeMapping } from '#common/key-mapping.ts';
import type { MacroStep } from '#common/records/profile.ts';
import { defaultState } from '#common/store/state.ts';
import { Bus } from '#ui/core/messages/buses.ts';
import { rendererIpc } from '#ui/core/messages/renderer-ipc.ts';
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
const hold = (payload: object): void => {
  const [, take] = bridge.on.mock.calls.find(([name]) => name === 'StoreMutationNotice')!;
  take({ mutation: 'UPDATE_PROFILE_PROPERTIES', payload: { deviceId: 'A', profileIndex: 1, payload } });
};
const press = async (name: string) => {
  const controls = [...document.querySelectorAll<HTMLElement>('[tabindex="1"]')];
  controls
    .find((control) => (control.getAttribute('aria-label') ?? control.textContent.trim()) === name)!
    .click();
  await nextTick();
};

let close: () => void;
async function open(productType: string): Promise<void> {
  const device = {
    deviceId: 'A',
    productType,
    currentProfileIndex: 1,
    state: {},
    features: {},
    MappingList: ['L1', 'CRO', 'CIR'],
    profile1: held(['L1']),
  };
  const state = defaultState();
  Object.assign(state.AppModel, { Devices: [device], CurrentDeviceId: 'A' });
  bridge.ask.mockResolvedValue(state);
  await connectStore();
  document.body.innerHTML = '<div id="app"></div>';
  const app = createApp(KeyEditor, { keyName: 'L1' });
  app.mount('#app');
  close = () => app.unmount();
  onTestFinished(close);
}

beforeEach(async () => {
  vi.useFakeTimers();
  await i18n.use('en_US');
  await open('Z9Pro');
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

it('plays a macro as was set before it had steps, though the controller only keeps that with them', async () => {
  await open('P6S');
  const saved = () => {
    vi.advanceTimersByTime(400);
    return bridge.send.mock.lastCall![1].properties?.KeyProfiles.L1.macro;
  };
  const answer = async (...steps: MacroStep[]) => {
    hold(held([], macroOf(...steps)));
    await nextTick();
    Bus.emit('RequireSync');
    await nextTick();
  };
  const [one, other] = ['CRO', 'CIR'].map((key) => ({ key, hold: 100, delay: 100 }));
  await press('Advanced Settings');
  await press('Macro');
  await press('Loop');
  expect(saved()).toMatchObject({ cycle: true });
  await answer();
  await press('Macro: Add');
  // Vue takes no click that is as old as its listener.
  vi.advanceTimersByTime(1);
  await press('CRO');
  expect(saved()).toMatchObject({ cycle: true, steps: [one] });

  await answer(one!);
  await press('Loop');
  saved();
  await press('Start recording');
  await answer(other!);
  expect(saved()).toMatchObject({ cycle: true });
  await press('Start recording');
  close();
  hold(held(['CIR'], macroOf(one!)));
  Bus.emit('RequireSync');
  vi.advanceTimersByTime(400);
  const { L1 } = bridge.send.mock.lastCall![1].properties.KeyProfiles;
  expect(L1).toMatchObject({ key: { mapKeys: [] }, macro: { cycle: true } });
});

it('lets what is picked after a recording count, whenever that brings its steps', async () => {
  await open('P6S');
  const record = async () => {
    for (const name of ['Advanced Settings', 'Macro', 'Start recording', 'Keyboard']) await press(name);
  };
  const told = () => bridge.send.mock.calls.flatMap(([, { payload }]) => payload?.recordState ?? []);
  const bring = async (mapKeys: string[] = []) => {
    hold(held(mapKeys, macroOf({ key: 'CRO', hold: 100, delay: 0 })));
    Bus.emit('RequireSync');
    await nextTick();
  };
  const saved = () => {
    vi.advanceTimersByTime(400);
    return bridge.send.mock.lastCall![1].properties?.KeyProfiles.L1;
  };
  const picked = (key: string) => ({ key: { mapKeys: [key] }, macro: { steps: [] } });
  const recordAndPick = async () => {
    close();
    await open('P6S');
    await record();
    await press('KB_Q');
    saved();
    close();
  };
  const [START, END] = [0, 1];

  await record();
  expect(told().slice(-2)).toEqual([START, END]);
  await bring();
  await press('KB_Q');
  expect(saved()).toMatchObject(picked('KB_Q'));

  hold(held([]));
  await recordAndPick();
  // It can be open again by then.
  hold(held(['KB_Q']));
  await open('P6S');
  await press('Advanced Settings');
  await press('Keyboard');
  await press('KB_W');
  saved();
  await bring();
  expect(saved()).toMatchObject(picked('KB_W'));

  // The macros of a profile from elsewhere are none that were recorded.
  await recordAndPick();
  rendererIpc.sendCommonReq('reqImportProfileClipboard', 'A', { profileIndex: 1 });
  bridge.send.mockClear();
  await bring();
  vi.advanceTimersByTime(400);
  expect(bridge.send).not.toHaveBeenCalled();
});
