// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest';
import type { ResetName } from '#common/records/profile.ts';
import { defaultState } from '#common/store/state.ts';
import { connectStore } from '../store/store.ts';
import { resetSections } from './reset-sections.ts';

const { bridge } = vi.hoisted(() => ({ bridge: { send: vi.fn(), ask: vi.fn(), on: vi.fn() } }));
vi.mock('../platform.ts', () => ({ bridge }));

/** Resets sections of the second slot, and returns the slot and the content of each request. */
async function requestsFor(productType: string, names: ResetName[]): Promise<unknown[]> {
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

const wholeSlot = [2, []];
const flowAnimation = { Speed: 17, KeyFrameCount: 5, Brightness: 100 };

it.each<[string, ResetName[], unknown[]]>([
  ['V6', [], [wholeSlot, ['Light', { Light: { StandbyTime: 10, Animation3: flowAnimation } }]]],
  ['V6', ['Sticks'], [[2, ['Sticks']]]],
  ['Z9CE', [], [wholeSlot, ['Light', { Light: { StandbyTime: 10, Animation2: { light: { mode: 3 } } } }]]],
  [
    'W4_8K',
    ['Light'],
    [['Light', { Light: { DockLedBrightness: 100, Animation2: { light: { mode: 1 } } } }]],
  ],
  ['Z8M2', ['Light', 'GamepadInfo'], [[2, ['Light', 'GamepadInfo']]]],
  ['P6S', [], [wholeSlot]],
])(
  'resets on the %s the sections %j, in each profile that holds some of them',
  async (model, names, expected) => {
    const requests = await requestsFor(model, names);
    expect(requests).toMatchObject(expected);
  },
);
