import { shallowReactive, type ComponentInternalInstance as View } from 'vue';

/** The later in the document, the higher. Asked for each key, so from a list that the browser keeps. */
export function topmostDialog(): Element | undefined {
  const dialogs = document.getElementsByClassName('modal-container');
  return dialogs[dialogs.length - 1];
}

/** Views under an open dialog leave the controller to it. */
export function isBehindDialog(view: Element | null): boolean {
  const topmost = topmostDialog();
  return !!topmost && !topmost.contains(view);
}

/** Asks what lies on top to close. False when there is nothing but the page. */
export function cancelTopmost(): boolean {
  const topmost = [...document.querySelectorAll('.modal-container, .sub-page')].at(-1);
  topmost?.dispatchEvent(new Event('cancel'));
  return !!topmost;
}

/** Which view draws what is open, so that others can follow what lies on top. */
export const layerViews = shallowReactive(new Map<Element, View>());

const isWithin = (view: View, around: View): boolean =>
  view === around || (!!view.parent && isWithin(view.parent, around));

function topmostView(): View | undefined {
  const topmost = layerViews.size ? topmostDialog() : undefined;
  return topmost && layerViews.get(topmost);
}

/** Nothing that is open lies over the view. */
export function isOnTop(view: View): boolean {
  const topmost = topmostView();
  return !topmost || isWithin(view, topmost);
}

/** Only the views on top hear the keys, and those that what lies on top belongs to. */
export function hearsKeys(view: View): boolean {
  const topmost = topmostView();
  return !topmost || isWithin(view, topmost) || isWithin(topmost, view);
}
