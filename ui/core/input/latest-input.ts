import { shallowReactive } from 'vue';
import {
  isDual,
  type AnyGamepadState,
  type DualGamepadState,
  type GamepadState,
} from '#common/records/gamepad.ts';
import { store } from '../store/store.ts';
import { isSame } from '../utils/plain-records.ts';

/** Sticks centred, triggers released, no keys. */
export const neutralInput: GamepadState = {
  ls: { x: 0, y: 0 },
  rs: { x: 0, y: 0 },
  LeftTrigger: 0,
  RightTrigger: 0,
};

/**
 * The last input of each controller, by the controllers' paths, which are also their `deviceId`. Each control is reactive by itself, so a view only reacts
 * to those that it reads.
 */
const inputs = shallowReactive(new Map<string, AnyGamepadState>());

const reactiveCopy = (state: AnyGamepadState): AnyGamepadState =>
  isDual(state)
    ? { Mapped: shallowReactive({ ...state.Mapped }), Original: shallowReactive({ ...state.Original }) }
    : shallowReactive({ ...state });

/** Copies new values into a stored state. Sticks are replaced only when they have moved, as each new object would trigger the views that follow them. */
function updateState(stored: GamepadState, { ls, rs, ...keysAndTriggers }: GamepadState): void {
  Object.assign(stored, keysAndTriggers);
  if (!isSame(stored.ls, ls)) stored.ls = ls;
  if (!isSame(stored.rs, rs)) stored.rs = rs;
}

/** Stores new input of a controller. It may lack keys that have not changed. */
export function updateInput(path: string, input: AnyGamepadState): void {
  const stored = inputs.get(path);
  if (stored && isDual(stored) && isDual(input)) {
    updateState(stored.Mapped, input.Mapped);
    updateState(stored.Original, input.Original);
  } else if (stored && !isDual(stored) && !isDual(input)) updateState(stored, input);
  else inputs.set(path, reactiveCopy(input));
}

export const getInput = (path: string): AnyGamepadState | undefined => inputs.get(path);

/** Forgets the input of a controller that was disconnected, and returns it. */
export function removeInput(path: string): AnyGamepadState | undefined {
  const lastInput = inputs.get(path);
  inputs.delete(path);
  return lastInput;
}

/** The input after the controller's own remapping, or before it while the button test shows raw keys. */
export const displayedState = ({ Mapped, Original }: DualGamepadState): GamepadState =>
  store.getters.ButtonTestRawKeyMode ? Original : Mapped;

/** The last input of a controller. `chooseState` decides between two states if the controller reports both. */
function singleStateOf(path = '', chooseState = displayedState): GamepadState {
  const state = inputs.get(path) ?? neutralInput;
  return isDual(state) ? chooseState(state) : state;
}

/** The last reported input of the current controller. */
export const latestInput = (chooseState = displayedState): GamepadState =>
  singleStateOf(store.getters.getCurrentDevice?.deviceId, chooseState);

/** The right stick and the triggers of all controllers together: of each, the one that is moved farthest counts. */
export function combinedInput(): GamepadState {
  const states = store.getters.getDevices.map(({ deviceId }) => singleStateOf(deviceId));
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
