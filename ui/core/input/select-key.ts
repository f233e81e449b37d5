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

/** Clicks what was pressed, unless the focus has moved on. */
export function clickPressed(): void {
  const element = pressed;
  letGo();
  // Drawings have no click of their own.
  element?.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true, composed: true }));
}
