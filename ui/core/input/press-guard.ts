import { Bus, type KeyPress } from '../messages/buses.ts';
import { trackPaint } from '../utils/frame-updater.ts';

/** The longest time between the two presses of a double press, in ms. */
const DOUBLE_PRESS_TIME = 300;

/**
 * The element that the program has focused, and not the player. `painted.at` is the time when the player could first
 * see this focus.
 */
let automaticFocus: { element: Element; painted: { at: number } } | undefined;

/** True after a press of the key for going back, until the views have gone back. */
let isGoingBack = false;
/** The `time` of the last press of the key for going back. */
let lastCancelTime = -Infinity;
/** A second press of the key for going back within this time, in ms, is a bounce: nobody presses so fast on purpose. */
const BOUNCE_TIME = 60;

/** Call when the program focuses an element without a move of the player. */
export function noteAutomaticFocus(element: Element): void {
  // Going back returns the focus to an element that the player knows, and may press at once.
  automaticFocus = isGoingBack ? undefined : { element, painted: trackPaint() };
}

/** Call when the player knows where the focus is: they have moved it, or returned to where they have just been. */
export function clearAutomaticFocus(): void {
  automaticFocus = undefined;
}

/** True if a press can be the second one of a double press that began before the program moved the focus. */
function mayBeForPreviousFocus(): boolean {
  if (!automaticFocus || document.activeElement !== automaticFocus.element) return false;
  // Until the new focus is painted, `painted.at` is infinite, and all presses are for the previous focus.
  return performance.now() - automaticFocus.painted.at < DOUBLE_PRESS_TIME;
}

/**
 * True if a press of the key for going back only comes from a worn key, which can turn one press into two. This depends
 * on when the main side passed on the presses, as a busy page can handle them later, and both at once.
 */
const isBounce = ({ time }: KeyPress): boolean => time !== undefined && time - lastCancelTime < BOUNCE_TIME;

/** Call just before the views get the press of the key for going back. */
function startGoingBack({ time = -Infinity }: KeyPress): void {
  isGoingBack = true;
  lastCancelTime = time;
  // Timers only run after all updates of the views, in which the focus returns.
  setTimeout(() => (isGoingBack = false));
}

/**
 * Emits a key press, but drops two kinds that the player didn't mean: a "Cancel" from a bouncing key, and a "Select"
 * that was meant for the element that had the focus before.
 */
export function pressKey(press: KeyPress): void {
  const isSelect = press.key === 'Select';
  const isCancel = press.key === 'Cancel';
  if (isSelect && mayBeForPreviousFocus()) return;
  if (isCancel && isBounce(press)) return;

  if (isCancel) startGoingBack(press);
  // "Select" can open a view that the player doesn't know yet, even while the views are still going back.
  if (isSelect) isGoingBack = false;
  Bus.emit('onGamepadKeyPressDown', press);
}
