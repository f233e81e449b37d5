import { shallowReactive, type ComponentInternalInstance as View } from 'vue';

/** Fast enough to run for every key press: the browser keeps the list of `getElementsByClassName` up to date. */
export function topmostDialog(): Element | undefined {
  const dialogs = document.getElementsByClassName('modal-container');
  return dialogs[dialogs.length - 1];
}

export function isBehindDialog(element: Element | null): boolean {
  const dialog = topmostDialog();
  return !!dialog && !dialog.contains(element);
}

/** Asks the topmost dialog or sub-page to close, by a "cancel" event. Returns false if none is open. */
export function cancelTopmost(): boolean {
  const topmost = [...document.querySelectorAll('.modal-container, .sub-page')].at(-1);
  topmost?.dispatchEvent(new Event('cancel'));
  return !!topmost;
}

/** The view of each open dialog, by the dialog's element. `useLayer` adds and removes the entries. */
export const viewsOfLayers = shallowReactive(new Map<Element, View>());

const isSameOrInside = (view: View, outerView: View): boolean =>
  view === outerView || (!!view.parent && isSameOrInside(view.parent, outerView));

/** The view of the topmost dialog. */
function topmostView(): View | undefined {
  // Computed values need this check: by reading the size, they follow each dialog that opens or closes. Vue can't watch
  // the document, which `topmostDialog` searches.
  if (viewsOfLayers.size === 0) return undefined;
  const dialog = topmostDialog();
  return dialog && viewsOfLayers.get(dialog);
}

/** True if no dialog covers a view. */
export function isOnTop(view: View): boolean {
  const topmost = topmostView();
  return !topmost || isSameOrInside(view, topmost);
}

/** True if a view gets key presses: no dialog covers it, or it contains the topmost dialog itself. */
export function receivesKeys(view: View): boolean {
  const topmost = topmostView();
  return !topmost || isSameOrInside(view, topmost) || isSameOrInside(topmost, view);
}
