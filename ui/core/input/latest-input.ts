import { shallowReactive } from 'vue';
import {
  isDual,
  type AnyGamepadState,
  type DualGamepadState,
  type GamepadState,
} from '#common/records/gamepad.ts';
import { store } from '../store/store.ts';
import { isSame } from '../utils/plain-records.ts';

export const atRest: GamepadState = {
  ls: { x: 0, y: 0 },
  rs: { x: 0, y: 0 },
  LeftTrigger: 0,
  RightTrigger: 0,
};

/** By the controllers' ids. Views can follow each part of it. */
const reported = shallowReactive(new Map<string, AnyGamepadState>());

const followed = (state: AnyGamepadState): AnyGamepadState =>
  isDual(state)
    ? { Mapped: shallowReactive({ ...state.Mapped }), Original: shallowReactive({ ...state.Original }) }
    : shallowReactive({ ...state });

/** Who follows a stick hears nothing while it rests. */
function update(kept: GamepadState, { ls, rs, ...others }: GamepadState): void {
  Object.assign(kept, others);
  if (!isSame(kept.ls, ls)) kept.ls = ls;
  if (!isSame(kept.rs, rs)) kept.rs = rs;
}

/** Takes what has changed since the last time. */
export function keepInput(deviceId: string, state: AnyGamepadState): void {
  const kept = reported.get(deviceId);
  if (!kept || isDual(kept) !== isDual(state)) reported.set(deviceId, followed(state));
  else if (isDual(kept) && isDual(state))
    for (const side of ['Mapped', 'Original'] as const) update(kept[side], state[side]);
  else update(kept as GamepadState, state as GamepadState);
}

export const keptInput = (deviceId: string): AnyGamepadState | undefined => reported.get(deviceId);

/** Gives what was kept last. */
export function forgetInput(deviceId: string): AnyGamepadState | undefined {
  const kept = reported.get(deviceId);
  reported.delete(deviceId);
  return kept;
}

/** The side that is shown as it is. */
export const shownSide = ({ Mapped, Original }: DualGamepadState): GamepadState =>
  store.getters.ButtonTestRawKeyMode ? Original : Mapped;

function inputOf(deviceId = '', sideOf = shownSide): GamepadState {
  const state = reported.get(deviceId) ?? atRest;
  return isDual(state) ? sideOf(state) : state;
}

/** How the current controller is held, as it last told. */
export const latestInput = (sideOf = shownSide): GamepadState =>
  inputOf(store.getters.getCurrentDevice?.deviceId, sideOf);

/** All controllers drive the program together: of each control, the one that is moved farthest counts. */
export function farthestInput(): GamepadState {
  const inputs = store.getters.getDevices.map(({ deviceId }) => inputOf(deviceId));
  const reach = ({ rs }: GamepadState): number => Math.hypot(rs.x, rs.y);
  return {
    ...atRest,
    rs: inputs.reduce((one, other) => (reach(other) > reach(one) ? other : one), atRest).rs,
    LeftTrigger: Math.max(0, ...inputs.map(({ LeftTrigger }) => LeftTrigger)),
    RightTrigger: Math.max(0, ...inputs.map(({ RightTrigger }) => RightTrigger)),
  };
}
