import { nextTick } from 'vue';
import { isBehindDialog } from '../layers/open-dialogs.ts';
import { noteFreshFocus } from './fresh-focus.ts';
import { inputMode } from './input-mode.ts';

export const isReachable = (element: HTMLElement): boolean =>
  element.tabIndex >= 0 &&
  element.checkVisibility({ visibilityProperty: true }) &&
  getComputedStyle(element).getPropertyValue('interactivity') !== 'inert';

/** What controller and keyboard can go to, in the order of the document. */
export const getFocusableEls = (root: ParentNode): HTMLElement[] =>
  [...root.querySelectorAll<HTMLElement>('.focusable')].filter(isReachable);

/**
 * Where the focus may go by itself. What resets, deletes or overwrites is marked as "focus-by-hand": a press that was
 * meant for something else must not find it.
 */
export const getHarmlessEls = (root: ParentNode): HTMLElement[] =>
  getFocusableEls(root).filter((element) => !element.matches('.focus-by-hand'));

/** An open dialog keeps the focus inside, and so does a view while something is edited in it. */
export function getFocusRoot(): Element {
  return [...document.querySelectorAll('.modal-container, .focus-holder')].at(-1) ?? document.body;
}

export function focusEl(element: HTMLElement): void {
  noteFreshFocus(element);
  element.focus({ preventScroll: true, focusVisible: inputMode.value !== 'mouse' });
}

/** Browsers leave what is partly visible where it is. */
export function showAndFocus(element: HTMLElement, behavior: ScrollBehavior = 'instant'): void {
  focusEl(element);
  element.scrollIntoView({ block: 'nearest', inline: 'nearest', behavior });
}

/** For a row of tabs whose selection changes: a focus that is on the row goes along. */
export function followSelection(row: Element | null): void {
  if (row?.contains(document.activeElement)) void nextTick(() => focusFirstEl(row));
}

/**
 * What is marked as "focus-priority", a selected tab for example, comes before the first. Nothing happens behind an
 * open dialog: that gives the focus back when it closes.
 */
export function focusFirstEl(container: Element | null): void {
  if (!container || isBehindDialog(container)) return;
  const elements = getHarmlessEls(container);
  const element = elements.find((one) => one.matches('.focus-priority')) ?? elements[0];
  if (element) showAndFocus(element);
}
