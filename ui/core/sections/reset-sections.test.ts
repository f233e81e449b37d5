// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest';
import type { ResetName } from '#common/records/profile.ts';
import { defaultState } from '#common/store/state.ts';
import { connectStore } from '../store/store.ts';
import { resetSections } from './reset-sections.ts';

const { bridge } = vi.hoisted(() => ({ bridge: { send: vi.fn(), ask: vi.fn(), on: vi.fn() } }));
vi.mock('../platform.ts', () => ({ bridge }));

/** In the second slot. */
async function asked(productType: string, names: ResetName[]): Promise<unknown[]> {
  const state = defaultState();
  const device = {
    deviceId: 'A',
    productType,
    currentProfileIndex: 2,
    profileLight: { Light: { ConfigIndex: 3 } },
  };
  Object.assign(state.AppModel, { Devices: [device], CurrentDeviceId: 'A' });
  bridge.ask.mockResolvedValue(state);
  await connectStore();
  bridge.ask.mockClear();
  resetSections(...names);
  return bridge.ask.mock.calls.map(([, { profileIndex, type, properties }]) => [
    profileIndex,
    type ?? properties,
  ]);
}

beforeEach(() => void vi.resetAllMocks());

const slot = [2, []];
const flow = { Speed: 17, KeyFrameCount: 5, Brightness: 100 };

it.each<[string, ResetName[], unknown[]]>([
  ['V6', [], [slot, ['Light', { Light: { StandbyTime: 10, Animation3: flow } }]]],
  ['V6', ['Sticks'], [[2, ['Sticks']]]],
  ['Z9CE', [], [slot, ['Light', { Light: { StandbyTime: 10, Animation2: { light: { mode: 3 } } } }]]],
  [
    'W4_8K',
    ['Light'],
    [['Light', { Light: { DockLedBrightness: 100, Animation2: { light: { mode: 1 } } } }]],
  ],
  ['Z8M2', ['Light', 'GamepadInfo'], [[2, ['Light', 'GamepadInfo']]]],
  ['P6S', [], [slot]],
])('finds what a %s has of %j, wherever that is kept', async (model, names, expected) => {
  const found = await asked(model, names);
  expect(found).toMatchObject(expected);
});
