import type { LightColourReport } from '#common/records/reports.ts';
import { isDual, type AnyGamepadState, type GamepadState } from '#common/records/gamepad.ts';
import { notifyWindowPage, onQuestion } from './page-channel.ts';

/**
 * Controllers report their input and light colours more than a hundred times a second, and only the latest report
 * counts. So a hidden page gets no such notices. When it becomes visible, one notice for each controller brings it up
 * to date.
 */
let isPageVisible = false;

/** The latest reports of each controller, by its path. */
const latestColours = new Map<string, LightColourReport>();
const latestInput = new Map<string, AnyGamepadState>();
/** The latest input that the page has received, by the controller's path. */
const sentInput = new Map<string, AnyGamepadState>();

type CombineStates = (state: GamepadState, otherState: GamepadState) => GamepadState;

/** Some controllers report their input twice, remapped and original. Their two parts are combined separately. */
const forBothParts =
  (combine: CombineStates) =>
  (state: AnyGamepadState, otherState: AnyGamepadState): AnyGamepadState =>
    isDual(state) && isDual(otherState)
      ? {
          Mapped: combine(state.Mapped, otherState.Mapped),
          Original: combine(state.Original, otherState.Original),
        }
      : combine(state as GamepadState, otherState as GamepadState);

/**
 * Leaves out the keys that are the same in the other state. The page knows them already, and each notice is copied on
 * its way to the page. Sticks and triggers are always included.
 */
const withoutUnchangedKeys = forBothParts((state, otherState) => {
  const changed: Partial<GamepadState> = {};
  for (const name in state) {
    const isKey = typeof state[name] === 'boolean';
    if (!isKey || state[name] !== otherState[name]) changed[name] = state[name];
  }
  return changed as GamepadState;
});

/**
 * Makes the old state for a notice that reports released keys, but no pressed ones. Keys that were pressed while the
 * page was hidden were meant for another program.
 */
const oldStateWithoutPresses = forBothParts((sentState, newState) => {
  const oldState = { ...newState };
  for (const name in newState) {
    const isReleasedKey = newState[name] === false;
    if (isReleasedKey) oldState[name] = sentState[name];
  }
  const { ls, rs, LeftTrigger, RightTrigger } = sentState;
  return { ...oldState, ls, rs, LeftTrigger, RightTrigger };
});

export function sendLightColours(report: LightColourReport): void {
  latestColours.set(report.deviceId, report);
  if (isPageVisible) notifyWindowPage('LedColoursNotice', report);
}

/** Reports a controller's input to the page. For its first report, `oldState` and `newState` are the same object. */
export function sendInput(path: string, oldState: AnyGamepadState, newState: AnyGamepadState): void {
  latestInput.set(path, newState);
  if (!isPageVisible) return;
  sentInput.set(path, newState);
  const isFirstReport = oldState === newState;
  const change = isFirstReport
    ? { oldState, newState }
    : {
        oldState: withoutUnchangedKeys(oldState, newState),
        newState: withoutUnchangedKeys(newState, oldState),
      };
  notifyWindowPage('GamepadStateNotice', { path, ...change });
}

/** Sends what the page has missed while it was hidden. A reloaded page knows nothing yet, so all keys are included. */
function bringPageUpToDate(): void {
  for (const report of latestColours.values()) notifyWindowPage('LedColoursNotice', report);
  for (const [path, newState] of latestInput) {
    const oldState = oldStateWithoutPresses(sentInput.get(path) ?? newState, newState);
    sentInput.set(path, newState);
    notifyWindowPage('GamepadStateNotice', { path, oldState, newState });
  }
}

export function forgetController(path: string): void {
  for (const reports of [latestColours, latestInput, sentInput]) reports.delete(path);
}

/** Call once. */
export const followPageVisibility = (): void =>
  onQuestion('PageSeenRequest', (isVisible) => {
    isPageVisible = isVisible;
    if (isPageVisible) bringPageUpToDate();
  });
