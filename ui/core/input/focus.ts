import { nextTick } from 'vue';
import { isBehindDialog } from '../layers/open-dialogs.ts';
import { inputMode } from './input-mode.ts';
import { noteAutomaticFocus } from './press-guard.ts';

export const isFocusable = (element: HTMLElement): boolean =>
  element.tabIndex >= 0 &&
  element.checkVisibility({ visibilityProperty: true }) &&
  getComputedStyle(element).getPropertyValue('interactivity') !== 'inert';

/** All elements that controller and keyboard can focus, in document order. */
export const getFocusableEls = (root: ParentNode): HTMLElement[] =>
  [...root.querySelectorAll<HTMLElement>('.focusable')].filter(isFocusable);

/**
 * The elements that the program may focus by itself. Controls that reset, delete or overwrite something are excluded by
 * the class "focus-by-hand": a press that was meant for another element must not hit them.
 */
export const getAutoFocusableEls = (root: ParentNode): HTMLElement[] =>
  getFocusableEls(root).filter((element) => !element.matches('.focus-by-hand'));

/** The element that the focus can't leave: an open dialog, a view in which something is being edited, or the page. */
export function getFocusRoot(): Element {
  return [...document.querySelectorAll('.modal-container, .focus-holder')].at(-1) ?? document.body;
}

export function focusEl(element: HTMLElement): void {
  noteAutomaticFocus(element);
  element.focus({ preventScroll: true, focusVisible: inputMode.value !== 'mouse' });
}

/**
 * Focuses an element and scrolls it into view. The browser's own `focus()` doesn't scroll to what is partly visible.
 */
export function showAndFocus(element: HTMLElement, behavior: ScrollBehavior = 'instant'): void {
  focusEl(element);
  element.scrollIntoView({ block: 'nearest', inline: 'nearest', behavior });
}

/** Call when another tab of a row gets selected: if the row has the focus, it moves to the selected tab. */
export function followSelection(row: Element | null): void {
  if (row?.contains(document.activeElement)) void nextTick(() => focusFirstEl(row));
}

/**
 * Focuses the element with the class "focus-priority", such as a selected tab, or else the first one. Does nothing
 * behind an open dialog, which returns the focus itself when it closes.
 */
export function focusFirstEl(container: Element | null): void {
  if (!container || isBehindDialog(container)) return;
  const elements = getAutoFocusableEls(container);
  const element = elements.find((candidate) => candidate.matches('.focus-priority')) ?? elements[0];
  if (element) showAndFocus(element);
}
