import { shallowReactive, type ComponentInternalInstance as View } from 'vue';

/**
 * The open dialog that covers all others: the last one in the document. Called for every key press, so it reads a list
 * that the browser keeps up to date.
 */
export function topmostDialog(): Element | undefined {
  const dialogs = document.getElementsByClassName('modal-container');
  return dialogs[dialogs.length - 1];
}

/** True if an open dialog covers the element, which then must not react to the controller. */
export function isBehindDialog(element: Element | null): boolean {
  const dialog = topmostDialog();
  return !!dialog && !dialog.contains(element);
}

/** Asks the topmost dialog or sub-page to close. Returns false if none is open. */
export function cancelTopmost(): boolean {
  const topmost = [...document.querySelectorAll('.modal-container, .sub-page')].at(-1);
  topmost?.dispatchEvent(new Event('cancel'));
  return !!topmost;
}

/** The view that each open dialog belongs to. `useLayer` adds and removes them. */
export const viewsOfLayers = shallowReactive(new Map<Element, View>());

const isSameOrInside = (view: View, outerView: View): boolean =>
  view === outerView || (!!view.parent && isSameOrInside(view.parent, outerView));

function topmostView(): View | undefined {
  const dialog = viewsOfLayers.size ? topmostDialog() : undefined;
  return dialog && viewsOfLayers.get(dialog);
}

/** True unless an open dialog covers the view. */
export function isOnTop(view: View): boolean {
  const topmost = topmostView();
  return !topmost || isSameOrInside(view, topmost);
}

/** True for views that get key presses: those on top, and those that contain the topmost dialog. */
export function receivesKeys(view: View): boolean {
  const topmost = topmostView();
  return !topmost || isSameOrInside(view, topmost) || isSameOrInside(topmost, view);
}
