import { beforeEach, expect, it, vi } from 'vitest';
import type { AnyGamepadState, GamepadState } from '#common/records/gamepad.ts';
import { followSight, forgetController, tellColours, tellInput } from './live-notices.ts';
import { onQuestion, tellPage } from './page-channel.ts';

vi.mock('./page-channel.ts', () => ({ tellPage: vi.fn(), onQuestion: vi.fn() }));

followSight();
const see = vi.mocked(onQuestion).mock.lastCall![1] as (isSeen: boolean) => void;
const notices = (): unknown[] => vi.mocked(tellPage).mock.calls.splice(0);
const input = (oldState: AnyGamepadState, newState: AnyGamepadState): unknown[] => [
  'GamepadStateNotice',
  { path: 'A', oldState, newState },
];

const sticks = { ls: { x: 0, y: 0 }, rs: { x: 0, y: 0 }, LeftTrigger: 0, RightTrigger: 0 };
const rest = { ...sticks, CRO: true, CIR: false };

beforeEach(() => {
  forgetController('A');
  see(true);
  notices();
});

it('tells how a controller is held at first, and then what changes', () => {
  tellInput('A', rest, rest);
  tellInput('A', rest, { ...rest, LeftTrigger: 9, CIR: true });
  const both = (Mapped: GamepadState) => ({ Mapped, Original: rest });
  tellInput('A', both(rest), both({ ...rest, CRO: false }));
  expect(notices()).toEqual([
    input(rest, rest),
    input({ ...sticks, CIR: false }, { ...sticks, LeftTrigger: 9, CIR: true }),
    input(
      { Mapped: { ...sticks, CRO: true }, Original: sticks },
      { Mapped: { ...sticks, CRO: false }, Original: sticks },
    ),
  ]);
});

it('tells an unseen page nothing, and then once what was released and where all is', () => {
  const colours = { deviceId: 'A', Home: { R: 1, G: 2, B: 3 } };
  tellInput('A', rest, rest);
  see(false);
  notices();
  const moved = { ...rest, rs: { x: 1, y: 0 }, CRO: false };
  const pressed = { ...moved, CIR: true };
  tellInput('A', rest, moved);
  tellInput('A', moved, pressed);
  tellColours({ ...colours, Home: { R: 9, G: 9, B: 9 } });
  tellColours(colours);
  expect(notices()).toEqual([]);

  see(true);
  expect(notices()).toEqual([['LedColoursNotice', colours], input({ ...rest, CIR: true }, pressed)]);
  // It is loaded anew.
  see(true);
  expect(notices()).toEqual([['LedColoursNotice', colours], input(pressed, pressed)]);
});
