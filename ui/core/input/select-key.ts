import { isFocusLost, restoreFocus } from './lost-focus.ts';

/** The element that had the focus when the select key was pressed, until the key is released. */
let pressedElement: Element | undefined;

/** Ends a press without a click. */
export function cancelPress(): void {
  pressedElement?.classList.remove('active');
  pressedElement?.removeEventListener('blur', cancelPress);
  pressedElement = undefined;
}

/** Shows the focused element as pressed, until the key is released. If the focus is lost, only brings it back. */
export function pressFocused(): void {
  cancelPress();
  if (isFocusLost()) return restoreFocus();
  pressedElement = document.activeElement!;
  pressedElement.classList.add('active');
  pressedElement.addEventListener('blur', cancelPress);
}

/** Clicks the pressed element. If the focus has left it since, nothing happens. */
export function clickPressed(): void {
  const element = pressedElement;
  cancelPress();
  // Not `element.click()`, which SVG elements lack.
  element?.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true, composed: true }));
}
