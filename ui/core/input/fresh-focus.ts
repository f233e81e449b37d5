import { Bus, type KeyPress } from '../messages/buses.ts';
import { timeOfShowing } from '../utils/frame-updater.ts';

/** As long as two presses can be a double one, in ms. */
const DOUBLE_PRESS = 300;

/** Where the focus has gone by itself, and since when the player can see that. */
let fresh: { element: Element; seen: { at: number } } | undefined;

/** What B closes gives the focus back in the same task, to where the player has just been. */
let isWayBack = false;
/** So soon, in ms, nobody presses B again on purpose, but a controller's worn key bounces. */
const BOUNCE = 60;
let wentBack = -Infinity;

export const noteFreshFocus = (element: Element): void =>
  void (fresh = isWayBack ? undefined : { element, seen: timeOfShowing() });

/** The player knows where the focus is: they have moved it, or are back where they have just been. */
export const forgetFreshFocus = (): void => void (fresh = undefined);

/** The second of two quick presses was meant for what had the focus before. */
const isTooSoon = (): boolean =>
  !!fresh && document.activeElement === fresh.element && performance.now() - fresh.seen.at < DOUBLE_PRESS;

/** Tells the views of a key, unless the press was not meant for what would take it. */
export function pressKey(press: KeyPress): void {
  if (press.key === 'Select') {
    if (isTooSoon()) return;
    isWayBack = false;
  } else if (press.key === 'Cancel') {
    if (press.deviceId && (isWayBack || performance.now() - wentBack < BOUNCE)) return;
    isWayBack = true;
    setTimeout(() => {
      isWayBack = false;
      wentBack = performance.now();
    });
  }
  Bus.emit('onGamepadKeyPressDown', press);
}
