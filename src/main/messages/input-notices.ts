import type { AnyGamepadState, GamepadState, GamepadStateChange } from '#common/records/gamepad.ts';
import type { LightColourReport } from '#common/records/reports.ts';
import { windowManager } from '../window/window-manager.ts';
import { Pacer } from './pacer.ts';

/** Sticks follow the hand, so these come several times a frame; lights only have to look smooth. */
const inputs = new Pacer<GamepadStateChange>(4, (change) =>
  windowManager.sendMessage('GamepadStateNotice', change),
);
const lights = new Pacer<LightColourReport>(16, (report) =>
  windowManager.sendMessage('LedColoursNotice', report),
);

const halves = (state: AnyGamepadState): GamepadState[] =>
  'Mapped' in state ? [state.Mapped as GamepadState, state.Original as GamepadState] : [state];

function isKeyChanged(from: GamepadState, to: GamepadState): boolean {
  for (const name in to) if (typeof to[name] === 'boolean' && to[name] !== from[name]) return true;
  return false;
}

function areKeysChanged(from: AnyGamepadState, to: AnyGamepadState): boolean {
  const before = halves(from);
  return halves(to).some((state, index) => !before[index] || isKeyChanged(before[index], state));
}

/**
 * Tells the page of a key at once, of sticks and triggers as often as it can show them: controllers report up
 * to 8000 times a second. Each notice goes on from the state that the last one ended with.
 */
export function noticeInput(path: string, oldState: AnyGamepadState, newState: AnyGamepadState): void {
  const from = inputs.waiting(path)?.oldState ?? oldState;
  inputs.put(path, { path, oldState: from, newState }, areKeysChanged(from, newState));
}

export const noticeLights = (report: LightColourReport): void => lights.put(report.deviceId, report);

export function forgetInput(path: string): void {
  inputs.forget(path);
  lights.forget(path);
}
