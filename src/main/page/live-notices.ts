import type { LightColourReport } from '#common/records/reports.ts';
import { isDual, type AnyGamepadState, type GamepadState } from '#common/records/gamepad.ts';
import { onQuestion, tellPage } from './page-channel.ts';

/**
 * How controllers are held and shine: more than a hundred notices a second, of which only the last ones count. So an
 * unseen page gets none, and once it is seen, one for each controller that makes up for them.
 */
let isSeen = false;

/** By the controllers' paths, as are the others. */
const colours = new Map<string, LightColourReport>();
const input = new Map<string, AnyGamepadState>();
/** The input that the page has heard of. */
const told = new Map<string, AnyGamepadState>();

type Side = (state: GamepadState, other: GamepadState) => GamepadState;
const ofBothSides =
  (side: Side) =>
  (state: AnyGamepadState, other: AnyGamepadState): AnyGamepadState =>
    isDual(state) && isDual(other)
      ? { Mapped: side(state.Mapped, other.Mapped), Original: side(state.Original, other.Original) }
      : side(state as GamepadState, other as GamepadState);

/** Most keys stay as they are, the page has them from before, and each notice is copied on its way. */
const changedOf = ofBothSides((state, other) => {
  const changed: Partial<GamepadState> = {};
  for (const key in state)
    if (typeof state[key] !== 'boolean' || state[key] !== other[key]) changed[key] = state[key];
  return changed as GamepadState;
});

/** Keys that were pressed out of sight were meant for something else: only their release is still to be heard. */
const withoutPresses = ofBothSides((before, { ...now }) => {
  for (const key in now) if (now[key] === false) now[key] = before[key];
  const { ls, rs, LeftTrigger, RightTrigger } = before;
  return { ...now, ls, rs, LeftTrigger, RightTrigger };
});

export function tellColours(report: LightColourReport): void {
  colours.set(report.deviceId, report);
  if (isSeen) tellPage('LedColoursNotice', report);
}

export function tellInput(path: string, oldState: AnyGamepadState, newState: AnyGamepadState): void {
  input.set(path, newState);
  if (!isSeen) return;
  told.set(path, newState);
  const isFirst = oldState === newState;
  const changes = isFirst
    ? { oldState, newState }
    : { oldState: changedOf(oldState, newState), newState: changedOf(newState, oldState) };
  tellPage('GamepadStateNotice', { path, ...changes });
}

/** Also for a page that was loaded anew, and knows of no key yet. */
function catchUp(): void {
  for (const report of colours.values()) tellPage('LedColoursNotice', report);
  for (const [path, newState] of input) {
    const oldState = withoutPresses(told.get(path) ?? newState, newState);
    told.set(path, newState);
    tellPage('GamepadStateNotice', { path, oldState, newState });
  }
}

export function forgetController(path: string): void {
  for (const kept of [colours, input, told]) kept.delete(path);
}

export const followSight = (): void =>
  onQuestion('PageSeenRequest', (isSeenNow) => {
    isSeen = isSeenNow;
    if (isSeen) catchUp();
  });
