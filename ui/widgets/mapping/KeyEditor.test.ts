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
/** The profile of a controller that lists an unmapped key as its own target. */
const profileWith = (mapKeys: string[], macro = macroOf()) => {
  const key = { turbo: 0, toggleOnPress: false, ...describeMapping(mapKeys, macro, 'L1') };
  return { KeyProfiles: { L1: { key, macro } } };
};
/** Acts as if the controller had reported this profile. */
const receiveProfile = (payload: object): void => {
  const [, receive] = bridge.on.mock.calls.find(([name]) => name === 'StoreMutationNotice')!;
  receive({ mutation: 'UPDATE_PROFILE_PROPERTIES', payload: { deviceId: 'A', profileIndex: 1, payload } });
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
    profile1: profileWith(['L1']),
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
])('maps an unmapped key by picking %j to %j', async (picks, expected) => {
  await press('Advanced Settings');
  await press('Map multiple buttons (up to 3)');
  for (const pick of picks) {
    await press(pick);
    vi.advanceTimersByTime(400);
    const { properties } = bridge.send.mock.lastCall![1];
    const { mapKeys } = properties.KeyProfiles.L1.key;
    receiveProfile(profileWith(mapKeys?.length ? mapKeys : ['L1']));
    await nextTick();
  }
  expect(bridge.send.mock.lastCall![1].properties.KeyProfiles.L1.key.mapKeys).toEqual(expected);
});

it('stays in the macro tab when the macro is cleared, and the controller then changes something else', async () => {
  receiveProfile(profileWith([], macroOf({ key: 'CRO', hold: 100, delay: 0 })));
  Bus.emit('RequireSync');
  await nextTick();
  await press('Clear All');
  vi.advanceTimersByTime(400);
  receiveProfile(profileWith(['L1']));
  Bus.emit('RequireSync');
  await nextTick();
  expect(document.body.textContent).toContain('Clear All');
});

it('keeps how a macro is played while it has no steps, though the controller does not store that', async () => {
  await open('P6S');
  const saved = () => {
    vi.advanceTimersByTime(400);
    return bridge.send.mock.lastCall![1].properties?.KeyProfiles.L1.macro;
  };
  const receiveSteps = async (...steps: MacroStep[]) => {
    receiveProfile(profileWith([], macroOf(...steps)));
    await nextTick();
    Bus.emit('RequireSync');
    await nextTick();
  };
  const [firstStep, recordedStep] = ['CRO', 'CIR'].map((key) => ({ key, hold: 100, delay: 100 }));
  await press('Advanced Settings');
  await press('Macro');
  await press('Loop');
  expect(saved()).toMatchObject({ cycle: true });
  await receiveSteps();
  await press('Macro: Add');
  // Vue ignores a click that has the same time as its listener.
  vi.advanceTimersByTime(1);
  await press('CRO');
  expect(saved()).toMatchObject({ cycle: true, steps: [firstStep] });

  await receiveSteps(firstStep!);
  await press('Loop');
  saved();
  await press('Start recording');
  await receiveSteps(recordedStep!);
  expect(saved()).toMatchObject({ cycle: true });
  await press('Start recording');
  close();
  receiveProfile(profileWith(['CIR'], macroOf(firstStep!)));
  Bus.emit('RequireSync');
  vi.advanceTimersByTime(400);
  const { L1 } = bridge.send.mock.lastCall![1].properties.KeyProfiles;
  expect(L1).toMatchObject({ key: { mapKeys: [] }, macro: { cycle: true } });
});

it('keeps a target that was picked after a recording, whenever the recorded steps arrive', async () => {
  await open('P6S');
  const record = async () => {
    for (const name of ['Advanced Settings', 'Macro', 'Start recording', 'Keyboard']) await press(name);
  };
  const sentRecordStates = () =>
    bridge.send.mock.calls.flatMap(([, { payload }]) => payload?.recordState ?? []);
  const receiveRecording = async (mapKeys: string[] = []) => {
    receiveProfile(profileWith(mapKeys, macroOf({ key: 'CRO', hold: 100, delay: 0 })));
    Bus.emit('RequireSync');
    await nextTick();
  };
  const saved = () => {
    vi.advanceTimersByTime(400);
    return bridge.send.mock.lastCall![1].properties?.KeyProfiles.L1;
  };
  const entryWithTarget = (key: string) => ({ key: { mapKeys: [key] }, macro: { steps: [] } });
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
  expect(sentRecordStates().slice(-2)).toEqual([START, END]);
  await receiveRecording();
  await press('KB_Q');
  expect(saved()).toMatchObject(entryWithTarget('KB_Q'));

  receiveProfile(profileWith([]));
  await recordAndPick();
  // The player may have opened the view again before the steps arrive.
  receiveProfile(profileWith(['KB_Q']));
  await open('P6S');
  await press('Advanced Settings');
  await press('Keyboard');
  await press('KB_W');
  saved();
  await receiveRecording();
  expect(saved()).toMatchObject(entryWithTarget('KB_W'));

  // The macros of an imported profile must not be taken for recorded ones.
  await recordAndPick();
  rendererIpc.sendCommonReq('reqImportProfileClipboard', 'A', { profileIndex: 1 });
  bridge.send.mockClear();
  await receiveRecording();
  vi.advanceTimersByTime(400);
  expect(bridge.send).not.toHaveBeenCalled();
});
