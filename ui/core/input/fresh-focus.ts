import { nextTick } from 'vue';
import { Bus, type KeyPress } from '../messages/buses.ts';
import { timeOfShowing } from '../utils/frame-updater.ts';

/** As long as two presses can be a double one, in ms. */
const DOUBLE_PRESS = 300;

/** Where the focus has gone by itself, and since when the player can see that. */
let fresh: { element: Element; seen: { at: number } } | undefined;

export const noteFreshFocus = (element: Element): void => void (fresh = { element, seen: timeOfShowing() });

/** The player knows where the focus is: they have moved it, or are back where they have just been. */
export const forgetFreshFocus = (): void => void (fresh = undefined);

/** The second of two quick presses was meant for what had the focus before. */
const isTooSoon = (): boolean =>
  !!fresh && document.activeElement === fresh.element && performance.now() - fresh.seen.at < DOUBLE_PRESS;

/** What B closes goes in one tick, and gives the focus back in the next. What stays has moved none. */
async function followWayBack(): Promise<void> {
  const before = fresh;
  await nextTick();
  await nextTick();
  if (fresh !== before) forgetFreshFocus();
}

/** Tells the views of a key, unless the press was not meant for what would take it. */
export function pressKey(press: KeyPress): void {
  if (press.key === 'Select' && isTooSoon()) return;
  if (press.key === 'Cancel') void followWayBack();
  Bus.emit('onGamepadKeyPressDown', press);
}
