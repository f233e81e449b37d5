import { shallowReactive } from 'vue';
import {
  isDualState,
  type AnyGamepadState,
  type DualGamepadState,
  type GamepadState,
} from '#common/records/gamepad.ts';
import { store } from '../store/store.ts';
import { isSame } from '../utils/plain-objects.ts';

export const neutralInput: GamepadState = {
  ls: { x: 0, y: 0 },
  rs: { x: 0, y: 0 },
  LeftTrigger: 0,
  RightTrigger: 0,
};

/**
 * The last input of each controller, by `deviceId`. Each stick, trigger and key is reactive by itself, so a view only
 * reacts to those that it reads.
 */
const inputs = shallowReactive(new Map<string, AnyGamepadState>());

/** Makes each part of a state reactive. A dual state has two halves: before and after the player's key mappings. */
const reactiveCopy = (state: AnyGamepadState): AnyGamepadState =>
  isDualState(state)
    ? { Mapped: shallowReactive({ ...state.Mapped }), Original: shallowReactive({ ...state.Original }) }
    : shallowReactive({ ...state });

/** Sticks are only replaced when they have moved: a new object updates all views that show the stick. */
function updateState(stored: GamepadState, { ls, rs, ...keysAndTriggers }: GamepadState): void {
  Object.assign(stored, keysAndTriggers);
  if (!isSame(stored.ls, ls)) stored.ls = ls;
  if (!isSame(stored.rs, rs)) stored.rs = rs;
}

/** Stores new input of a controller. The input has all sticks and triggers, but can lack keys that have not changed. */
export function updateInput(deviceId: string, input: AnyGamepadState): void {
  const stored = inputs.get(deviceId);
  if (stored && isDualState(stored) && isDualState(input)) {
    updateState(stored.Mapped, input.Mapped);
    updateState(stored.Original, input.Original);
  } else if (stored && !isDualState(stored) && !isDualState(input)) {
    updateState(stored, input);
  } else {
    // The controller's first input is complete, and so is the first one after a change between dual and single input.
    inputs.set(deviceId, reactiveCopy(input));
  }
}

/** The stored input itself, not a copy: views also show changes that are made to it. */
export const getInput = (deviceId: string): AnyGamepadState | undefined => inputs.get(deviceId);

export function removeInput(deviceId: string): AnyGamepadState | undefined {
  const lastInput = inputs.get(deviceId);
  inputs.delete(deviceId);
  return lastInput;
}

export const displayedState = ({ Mapped, Original }: DualGamepadState): GamepadState =>
  store.getters.ButtonTestRawKeyMode ? Original : Mapped;

/** The last input of a controller. Of dual input, `chooseHalf` picks the mapped or the original half. */
function inputOf(deviceId = '', chooseHalf = displayedState): GamepadState {
  const state = inputs.get(deviceId) ?? neutralInput;
  return isDualState(state) ? chooseHalf(state) : state;
}

/** The last input of the current controller. Of dual input, `chooseHalf` picks the mapped or the original half. */
export const currentControllerInput = (chooseHalf = displayedState): GamepadState =>
  inputOf(store.getters.getCurrentDevice?.deviceId, chooseHalf);

/** The right stick and the triggers of all controllers, as if they were one: those that are moved farthest count. */
export function combinedInput(): GamepadState {
  const states = store.getters.getDevices.map(({ deviceId }) => inputOf(deviceId));
  const tilt = ({ rs }: GamepadState): number => Math.hypot(rs.x, rs.y);
  const farthestTilted = states.reduce(
    (farthest, state) => (tilt(state) > tilt(farthest) ? state : farthest),
    neutralInput,
  );
  return {
    ...neutralInput,
    rs: farthestTilted.rs,
    LeftTrigger: Math.max(0, ...states.map(({ LeftTrigger }) => LeftTrigger)),
    RightTrigger: Math.max(0, ...states.map(({ RightTrigger }) => RightTrigger)),
  };
}
