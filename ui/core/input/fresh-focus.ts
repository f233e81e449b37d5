import { timeOfShowing } from '../utils/frame-updater.ts';
import { inputMode } from './input-mode.ts';

/** As long as two presses can be a double one, in ms. */
const DOUBLE_PRESS = 300;

/** Where the focus has gone by itself, and since when the player can see that. */
let fresh: { element: Element; seen: { at: number } } | undefined;

/** The last key leads back to where the player has just been. A press there is meant, however soon it comes. */
let isWayBack = false;
export const noteWayBack = (isOn: boolean): void => void (isWayBack = isOn);

export function noteFreshFocus(element: Element): void {
  fresh = inputMode.value === 'gamepad' && !isWayBack ? { element, seen: timeOfShowing() } : undefined;
}

/** The player has moved the focus, and knows where it is. */
export const forgetFreshFocus = (): void => void (fresh = undefined);

/** The second of two quick presses was meant for what had the focus before. */
export const isTooSoon = (key: string): boolean =>
  key === 'Select' &&
  !!fresh &&
  document.activeElement === fresh.element &&
  performance.now() - fresh.seen.at < DOUBLE_PRESS;
