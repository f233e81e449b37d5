import { isBehindDialog, topmostDialog } from '../layers/open-dialogs.ts';

type End = 'first' | 'last';

const isReachable = (element: HTMLElement): boolean =>
  element.tabIndex >= 0 && element.checkVisibility({ visibilityProperty: true });

/** What controller and keyboard can go to, in the order of the document. */
export const getFocusableEls = (root: ParentNode): HTMLElement[] =>
  [...root.querySelectorAll<HTMLElement>('.focusable')].filter(isReachable);

/** An open dialog keeps the focus inside, and so does a view while something is edited in it. */
export function getFocusRoot(): Element {
  return topmostDialog() ?? [...document.querySelectorAll('.focus-holder')].at(-1) ?? document.body;
}

/** The element marked as "focus-priority", a selected tab for example, comes before the first and the last. */
export function getFocusableEl(container?: Element | null, which: End = 'first'): HTMLElement | undefined {
  const preferred = container?.querySelector<HTMLElement>('.focus-priority');
  if (preferred?.classList.contains('focusable')) return preferred;
  return getFocusableEls(preferred ?? container ?? document).at(which === 'first' ? 0 : -1);
}

export const scheduleFocus = (focus: () => void): void => void requestAnimationFrame(focus);

/** What is drawn within the next frames gets the focus too, but nothing that lies behind an open dialog. */
export function focusEl(container?: Element | null, which: End = 'first', attempts = 3): void {
  if (container && isBehindDialog(container)) return;
  const element = getFocusableEl(container, which);
  element?.focus();
  // Browsers leave what is partly visible where it is.
  element?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  if (attempts > 1 && !element?.matches(':focus'))
    scheduleFocus(() => focusEl(container, which, attempts - 1));
}

export const focusFirstEl = (container?: Element | null): void => focusEl(container, 'first');
export const focusLastEl = (container?: Element | null): void => focusEl(container, 'last');
