import { isFocusLost, restoreFocus } from './lost-focus.ts';

let pressedElement: Element | undefined;

/** Ends the press of the select key without a click. */
export function cancelPress(): void {
  pressedElement?.classList.remove('active');
  pressedElement?.removeEventListener('blur', cancelPress);
  pressedElement = undefined;
}

/** Shows the focused element as pressed until the select key is released. If the focus was lost, only restores it. */
export function pressFocused(): void {
  cancelPress();
  if (isFocusLost()) return restoreFocus();
  pressedElement = document.activeElement!;
  pressedElement.classList.add('active');
  pressedElement.addEventListener('blur', cancelPress);
}

/** Clicks the pressed element, unless the focus has left it in the meantime. */
export function clickPressed(): void {
  const element = pressedElement;
  cancelPress();
  // SVG elements have no method `click()`.
  element?.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true, composed: true }));
}
