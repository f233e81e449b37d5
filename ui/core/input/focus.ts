import { nextTick } from 'vue';
import { isBehindDialog } from '../layers/open-dialogs.ts';
import { inputMode } from './input-mode.ts';
import { noteAutomaticFocus } from './press-guard.ts';

/** True if an element can get the focus: it's visible and not disabled. Disabled controls have the `tabIndex` -1. */
export const isFocusable = (element: HTMLElement): boolean =>
  element.tabIndex >= 0 &&
  element.checkVisibility({ visibilityProperty: true }) &&
  getComputedStyle(element).getPropertyValue('interactivity') !== 'inert';

export const getFocusableEls = (root: ParentNode): HTMLElement[] =>
  [...root.querySelectorAll<HTMLElement>('.focusable')].filter(isFocusable);

/**
 * The elements that the program may focus by itself. Controls that reset, delete or overwrite something are left out: a
 * press that was meant for another element must not hit them.
 */
export const getAutoFocusableEls = (root: ParentNode): HTMLElement[] =>
  getFocusableEls(root).filter((element) => !element.matches('.focus-by-hand'));

/**
 * The element that the focus can't leave: the topmost dialog or "focus-holder" (a view in which the player edits
 * something), or else the whole page.
 */
export function getFocusRoot(): Element {
  // If several are open, the topmost one stands last in the document.
  return [...document.querySelectorAll('.modal-container, .focus-holder')].at(-1) ?? document.body;
}

/** Focuses without scrolling. While the player uses the mouse, the focused element has no outline. */
export function focusEl(element: HTMLElement): void {
  noteAutomaticFocus(element);
  element.focus({ preventScroll: true, focusVisible: inputMode.value !== 'mouse' });
}

/** Focuses an element and scrolls to it, even if it's partly visible. The browser's `focus()` wouldn't scroll then. */
export function showAndFocus(element: HTMLElement, behavior: ScrollBehavior = 'instant'): void {
  focusEl(element);
  element.scrollIntoView({ block: 'nearest', inline: 'nearest', behavior });
}

/** Call when another tab in a row of tabs gets selected. If the row has the focus, the focus moves to that tab. */
export function followSelection(row: Element | null): void {
  const isRowFocused = row?.contains(document.activeElement);
  // The selected tab gets its class "focus-priority" with the next update of the views.
  if (isRowFocused) void nextTick(() => focusFirstEl(row));
}

/** Focuses the element with the class "focus-priority", such as the selected tab, or else the first element. */
export function focusFirstEl(container: Element | null): void {
  // An open dialog keeps the focus. When the dialog closes, `useLayer` returns the focus.
  if (!container || isBehindDialog(container)) return;
  const elements = getAutoFocusableEls(container);
  const element = elements.find((candidate) => candidate.matches('.focus-priority')) ?? elements[0];
  if (element) showAndFocus(element);
}
