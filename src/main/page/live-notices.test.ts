import { beforeEach, expect, it, vi } from 'vitest';
import type { AnyGamepadState, GamepadState } from '#common/records/gamepad.ts';
import { followPageVisibility, forgetController, sendLightColours, sendInput } from './live-notices.ts';
import { onQuestion, notifyWindowPage } from './page-channel.ts';

vi.mock('./page-channel.ts', () => ({ notifyWindowPage: vi.fn(), onQuestion: vi.fn() }));

followPageVisibility();
const setVisible = vi.mocked(onQuestion).mock.lastCall![1] as (isVisible: boolean) => void;
/** The notices that were sent since the last call. */
const takeNotices = (): unknown[] => vi.mocked(notifyWindowPage).mock.calls.splice(0);
const inputNotice = (oldState: AnyGamepadState, newState: AnyGamepadState): unknown[] => [
  'GamepadStateNotice',
  { path: 'A', oldState, newState, time: expect.any(Number) as number },
];

const sticks = { ls: { x: 0, y: 0 }, rs: { x: 0, y: 0 }, LeftTrigger: 0, RightTrigger: 0 };
const initial = { ...sticks, CRO: true, CIR: false };

beforeEach(() => {
  forgetController('A');
  setVisible(true);
  takeNotices();
});

it('sends the whole state of a controller first, and then only what changes', () => {
  sendInput('A', initial, initial);
  sendInput('A', initial, { ...initial, LeftTrigger: 9, CIR: true });
  const dualState = (Mapped: GamepadState) => ({ Mapped, Original: initial });
  sendInput('A', dualState(initial), dualState({ ...initial, CRO: false }));
  expect(takeNotices()).toEqual([
    inputNotice(initial, initial),
    inputNotice({ ...sticks, CIR: false }, { ...sticks, LeftTrigger: 9, CIR: true }),
    inputNotice(
      { Mapped: { ...sticks, CRO: true }, Original: sticks },
      { Mapped: { ...sticks, CRO: false }, Original: sticks },
    ),
  ]);
});

it('sends a hidden page nothing, and later one notice with what was released and the latest state', () => {
  const colours = { deviceId: 'A', Home: { R: 1, G: 2, B: 3 } };
  sendInput('A', initial, initial);
  setVisible(false);
  takeNotices();
  const moved = { ...initial, rs: { x: 1, y: 0 }, CRO: false };
  const pressed = { ...moved, CIR: true };
  sendInput('A', initial, moved);
  sendInput('A', moved, pressed);
  sendLightColours({ ...colours, Home: { R: 9, G: 9, B: 9 } });
  sendLightColours(colours);
  expect(takeNotices()).toEqual([]);

  setVisible(true);
  expect(takeNotices()).toEqual([
    ['LedColoursNotice', colours],
    inputNotice({ ...initial, CIR: true }, pressed),
  ]);
  // The page has been reloaded.
  setVisible(true);
  expect(takeNotices()).toEqual([['LedColoursNotice', colours], inputNotice(pressed, pressed)]);
});
