import type { ComponentInternalInstance as View } from 'vue';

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

const frames = new WeakMap<Element, View>();

/** Tells which view draws an open dialog. */
export const nameDialog = (dialog: Element, frame: View): void => void frames.set(dialog, frame);

const isWithin = (view: View, around: View): boolean =>
  view === around || (!!view.parent && isWithin(view.parent, around));

/** While a dialog is open, only the views in it and those that it belongs to hear the keys. */
export function hearsKeys(view: View): boolean {
  const topmost = topmostDialog();
  const frame = topmost && frames.get(topmost);
  return !topmost || (!!frame && (isWithin(view, frame) || isWithin(frame, view)));
}
