import type { AnyGamepadState, DualGamepadState, GamepadState } from '#common/records/gamepad.ts';
import { store } from '../store/store.ts';

const atRest: GamepadState = { ls: { x: 0, y: 0 }, rs: { x: 0, y: 0 }, LeftTrigger: 0, RightTrigger: 0 };

/** By the controllers' ids. */
const reported = new Map<string, AnyGamepadState>();

export const keepInput = (deviceId: string, state: AnyGamepadState): void =>
  void reported.set(deviceId, state);

export const isDual = (state: AnyGamepadState): state is DualGamepadState => 'Mapped' in state;

/** The side that is shown as it is. */
export const shownSide = ({ Mapped, Original }: DualGamepadState): GamepadState =>
  store.getters.ButtonTestRawKeyMode ? Original : Mapped;

/** How the current controller is held, as it last told. */
export function latestInput(sideOf = shownSide): GamepadState {
  const state = reported.get(store.getters.getCurrentDevice?.deviceId ?? '') ?? atRest;
  return isDual(state) ? sideOf(state) : state;
}
