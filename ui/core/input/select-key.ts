import { nextTick } from 'vue';
import { isFocusLost, restoreFocus } from './lost-focus.ts';

/** The element that the select key is held on. */
let pressed: Element | undefined;

export function letGo(): void {
  pressed?.classList.remove('active');
  pressed?.removeEventListener('blur', letGo);
  pressed = undefined;
}

export function pressFocused(): void {
  letGo();
  if (isFocusLost()) return restoreFocus();
  pressed = document.activeElement!;
  pressed.classList.add('active');
  pressed.addEventListener('blur', letGo);
}

/** As long as two presses can be a double one, in ms. */
const DOUBLE_PRESS = 300;
let clickedAt = -Infinity;
/** Where the focus went with the last click. */
let next: Element | null;

/** Clicks what was pressed, unless the focus has moved on. Says of a second quick press that it is one, as a mouse does. */
export function clickPressed(): void {
  const element = pressed;
  letGo();
  if (!element) return;
  const now = performance.now();
  const detail = element === next && now - clickedAt < DOUBLE_PRESS ? 2 : 1;
  // Drawings have no click of their own.
  element.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true, composed: true, detail }));
  clickedAt = now;
  void nextTick(() => (next = document.activeElement));
}
