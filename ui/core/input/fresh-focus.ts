import { timeOfShowing } from '../utils/frame-updater.ts';

/** As long as two presses can be a double one, in ms. */
const DOUBLE_PRESS = 300;

/** Where the focus has gone by itself, and since when the player can see that. */
let fresh: { element: Element; seen: { at: number } } | undefined;

export const noteFreshFocus = (element: Element): void => void (fresh = { element, seen: timeOfShowing() });

/** The player knows where the focus is: they have moved it, or are back where they have just been. */
export const forgetFreshFocus = (): void => void (fresh = undefined);

/** The second of two quick presses was meant for what had the focus before. */
export const isTooSoon = (key: string): boolean =>
  key === 'Select' &&
  !!fresh &&
  document.activeElement === fresh.element &&
  performance.now() - fresh.seen.at < DOUBLE_PRESS;
