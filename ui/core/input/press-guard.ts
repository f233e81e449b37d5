import { Bus, type KeyPress } from '../messages/buses.ts';
import { trackPaint } from '../utils/frame-updater.ts';

/** Two presses within this time can be a double press, in ms. */
const DOUBLE_PRESS = 300;

/** The element to which the program itself moved the focus last, and when that was painted. */
let automaticFocus: { element: Element; painted: { at: number } } | undefined;

/**
 * True from a press of B until its task ends. What B closes returns the focus within that task, to where the player has
 * just been.
 */
let isGoingBack = false;
/** A second press of B within this time, in ms, is a worn key that bounces. Nobody presses so fast on purpose. */
const BOUNCE = 60;
let wentBackAt = -Infinity;

export const noteAutomaticFocus = (element: Element): void =>
  void (automaticFocus = isGoingBack ? undefined : { element, painted: trackPaint() });

/** Call when the player knows where the focus is: they have moved it, or returned to where they have just been. */
export const clearAutomaticFocus = (): void => void (automaticFocus = undefined);

/** The second press of a double press was meant for the element that had the focus before. */
const isForPreviousFocus = (): boolean =>
  !!automaticFocus &&
  document.activeElement === automaticFocus.element &&
  performance.now() - automaticFocus.painted.at < DOUBLE_PRESS;

/** Whether a press of B was caused by a bouncing key. Presses of keyboard and mouse have no device, and don't bounce. */
const isBounce = ({ deviceId }: KeyPress): boolean =>
  !!deviceId && (isGoingBack || performance.now() - wentBackAt < BOUNCE);

function startGoingBack(): void {
  isGoingBack = true;
  setTimeout(() => {
    isGoingBack = false;
    wentBackAt = performance.now();
  });
}

/** Emits a key press, unless it would hit something other than what the player meant. */
export function pressKey(press: KeyPress): void {
  if (press.key === 'Select') {
    if (isForPreviousFocus()) return;
    isGoingBack = false;
  } else if (press.key === 'Cancel') {
    if (isBounce(press)) return;
    startGoingBack();
  }
  Bus.emit('onGamepadKeyPressDown', press);
}
