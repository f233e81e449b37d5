import { expect, it } from 'vitest';
import { isDualState, type GamepadState } from '#common/records/gamepad.ts';
import { inputBuild2 } from './reports.ts';

const pressedKeys = (state: GamepadState): string =>
  Object.keys(state)
    .filter((name) => state[name] === true)
    .join(' ');

it.each([
  [20, ['CIR RealB']],
  [32, ['CIR RealB', 'CIR RealB LS_Up']],
  [38, ['CIR', 'CRO LS_Up']],
])(
  'reads what a report of length %i has of a raised stick, and of the key A mapped to B',
  (length, states) => {
    const bytes = { 2: length, 4: 2, 25: 127, 32: 1 };
    const state = inputBuild2.controls.parse(Object.assign(new Uint8Array(64), bytes));
    const halves = isDualState(state) ? [state.Mapped, state.Original] : [state];
    expect(halves.map(pressedKeys)).toEqual(states);
  },
);
