import type { LightColourReport } from '#common/records/reports.ts';
import { isDualState, type AnyGamepadState, type GamepadState } from '#common/records/gamepad.ts';
import { notifyWindowPage, onQuestion } from './page-channel.ts';

/**
 * Whether the player can see the page. A hidden page gets no input and light colours, but the latest ones when it
 * becomes visible.
 */
let isPageVisible = false;

/** The latest light colours and input, by the controller's path. */
const latestColours = new Map<string, LightColourReport>();
const latestInput = new Map<string, AnyGamepadState>();
/** The latest input that the page got, by the controller's path. */
const sentInput = new Map<string, AnyGamepadState>();

type CombineStates = (state: GamepadState, otherState: GamepadState) => GamepadState;

/** Makes `combine` also work for dual input, whose parts `Mapped` and `Original` are combined separately. */
const forBothParts =
  (combine: CombineStates) =>
  (state: AnyGamepadState, otherState: AnyGamepadState): AnyGamepadState => {
    if (!isDualState(state) || !isDualState(otherState))
      return combine(state as GamepadState, otherState as GamepadState);
    return {
      Mapped: combine(state.Mapped, otherState.Mapped),
      Original: combine(state.Original, otherState.Original),
    };
  };

/** Removes the keys that are the same in both states, as the page knows them already. Sticks and triggers stay. */
const withoutUnchangedKeys = forBothParts((state, otherState) => {
  const changed: Partial<GamepadState> = {};
  for (const name in state) {
    const isKey = typeof state[name] === 'boolean';
    if (!isKey || state[name] !== otherState[name]) changed[name] = state[name];
  }
  return changed as GamepadState;
});

/** Returns the old state, but with all keys pressed that are pressed in the new one. */
const withPressesOfNewState = forBothParts((oldState, newState) => {
  const combined = { ...oldState };
  for (const name in newState) {
    // `Directional` is the pressed direction of the D-pad.
    const isPress = newState[name] === true || name === 'Directional';
    if (isPress) combined[name] = newState[name];
  }
  return combined;
});

export function sendLightColours(report: LightColourReport): void {
  latestColours.set(report.deviceId, report);
  if (isPageVisible) notifyWindowPage('LedColoursNotice', report);
}

function notifyInput(path: string, oldState: AnyGamepadState, newState: AnyGamepadState): void {
  notifyWindowPage('GamepadStateNotice', { path, oldState, newState, time: performance.now() });
}

/**
 * Tells the page which keys have changed, and always the positions of sticks and triggers. A hidden page gets nothing.
 */
export function sendInput(path: string, oldState: AnyGamepadState, newState: AnyGamepadState): void {
  latestInput.set(path, newState);
  if (!isPageVisible) return;
  sentInput.set(path, newState);
  // For a controller's first report, the driver passes the same object twice. The page doesn't know any keys then.
  const isFirstReport = oldState === newState;
  if (isFirstReport) notifyInput(path, oldState, newState);
  else notifyInput(path, withoutUnchangedKeys(oldState, newState), withoutUnchangedKeys(newState, oldState));
}

/**
 * Sends the latest input and light colours to a page that has become visible. The input has all keys, as the page may
 * have been reloaded and know none.
 */
function sendMissedNotices(): void {
  for (const report of latestColours.values()) notifyWindowPage('LedColoursNotice', report);
  for (const [path, newState] of latestInput) {
    const lastSentState = sentInput.get(path) ?? newState;
    // The page reacts to keys that are only pressed in the new state. Keys that were pressed while the page was hidden
    // were meant for another program, so the old state has them, too.
    const oldState = withPressesOfNewState(lastSentState, newState);
    sentInput.set(path, newState);
    notifyInput(path, oldState, newState);
  }
}

export function forgetController(path: string): void {
  for (const valuesByPath of [latestColours, latestInput, sentInput]) valuesByPath.delete(path);
}

/** Handles the page's reports about whether the player can see it. Call once. */
export const followPageVisibility = (): void =>
  onQuestion('PageSeenRequest', (isVisible) => {
    isPageVisible = isVisible;
    if (isPageVisible) sendMissedNotices();
  });
