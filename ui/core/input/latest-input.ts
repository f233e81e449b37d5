import {
  isDual,
  type AnyGamepadState,
  type DualGamepadState,
  type GamepadState,
} from '#common/records/gamepad.ts';
import { store } from '../store/store.ts';

const atRest: GamepadState = { ls: { x: 0, y: 0 }, rs: { x: 0, y: 0 }, LeftTrigger: 0, RightTrigger: 0 };

/** By the controllers' ids. */
const reported = new Map<string, AnyGamepadState>();

/** Takes what has changed since the last time. */
export function keepInput(deviceId: string, state: AnyGamepadState): void {
  const kept = reported.get(deviceId);
  if (!kept) reported.set(deviceId, state);
  else if (!isDual(kept) || !isDual(state)) Object.assign(kept, state);
  else for (const side of ['Mapped', 'Original'] as const) Object.assign(kept[side], state[side]);
}

/** The side that is shown as it is. */
export const shownSide = ({ Mapped, Original }: DualGamepadState): GamepadState =>
  store.getters.ButtonTestRawKeyMode ? Original : Mapped;

/** How the current controller is held, as it last told. */
export function latestInput(sideOf = shownSide): GamepadState {
  const state = reported.get(store.getters.getCurrentDevice?.deviceId ?? '') ?? atRest;
  return isDual(state) ? sideOf(state) : state;
}
