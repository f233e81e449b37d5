import { isBehindDialog } from '../layers/open-dialogs.ts';

/** The element that the select key is held on. */
let pressed: Element | undefined;

function letGo(): void {
  pressed?.classList.remove('active');
  pressed?.removeEventListener('blur', letGo);
  pressed = undefined;
}

export function pressFocused(): void {
  letGo();
  const focused = document.activeElement;
  if (!focused || focused === document.body || isBehindDialog(focused)) return;
  pressed = focused;
  focused.classList.add('active');
  focused.addEventListener('blur', letGo);
}

/** Clicks what was pressed, unless the focus has moved on. */
export function clickPressed(): void {
  const element = pressed;
  letGo();
  // Drawings have no click of their own.
  element?.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true, composed: true }));
}
