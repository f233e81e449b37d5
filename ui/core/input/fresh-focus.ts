import { timeOfShowing } from '../utils/frame-updater.ts';

/** As long as two presses can be a double one, in ms. */
const DOUBLE_PRESS = 300;

/** Where the focus has gone by itself, and since when the player can see that. */
let fresh: { element: Element; seen: { at: number } } | undefined;

/** What the last key was to close. */
let left: Element | undefined;
export const noteWayBack = (from?: Element): void => void (left = from);

export function noteFreshFocus(element: Element): void {
  // Back where the player has just been, a press is meant, however soon it comes.
  const isWayBack = left?.isConnected === false;
  left = undefined;
  fresh = isWayBack ? undefined : { element, seen: timeOfShowing() };
}

/** The player has moved the focus, and knows where it is. */
export const forgetFreshFocus = (): void => void (fresh = undefined);

/** The second of two quick presses was meant for what had the focus before. */
export const isTooSoon = (key: string): boolean =>
  key === 'Select' &&
  !!fresh &&
  document.activeElement === fresh.element &&
  performance.now() - fresh.seen.at < DOUBLE_PRESS;
