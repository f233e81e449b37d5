import { isBehindDialog } from '../layers/open-dialogs.ts';
import { isField } from '../utils/fields.ts';
import {
  focusEl,
  focusFirstEl,
  getAutoFocusableEls,
  getFocusRoot,
  isFocusable,
  showAndFocus,
} from './focus.ts';

/** Views that open over the page, and return the focus when they close. */
const overlays = '.modal-container, .focus-holder, .sub-page';

interface FocusPlace {
  element: HTMLElement;
  /** The element's ancestors within its layer, the innermost first. */
  ancestors: Element[];
  /** The page, or the overlay that the element is in. */
  layer: Element;
  box: DOMRect;
}

/** Where the focus was before it last left an element. */
let lastPlace: FocusPlace | undefined;
/** The layer that has the focus, or had it last. */
let currentLayer: Element = document.body;
/** The focused element's box when it got the focus: when the focus leaves, the element may already be hidden. */
let boxWhenFocused = new DOMRect();
/** For each overlay, where the focus was before that opened. */
const placesBeforeOpening = new WeakMap<Element, FocusPlace>();

/** Notes where an element is, so that the focus finds a place near it after the element has vanished. */
function placeOf(element: HTMLElement): FocusPlace {
  const ancestors = [];
  for (let parent = element.parentElement; parent && parent !== currentLayer; parent = parent.parentElement)
    ancestors.push(parent);
  return {
    element,
    ancestors,
    layer: currentLayer,
    box: element.checkVisibility() ? element.getBoundingClientRect() : boxWhenFocused,
  };
}

/** The area's element with the class "focus-priority", or else the one nearest to the lost element. Never a field. */
function replacementIn(area: Element, { left, top }: DOMRect): HTMLElement | undefined {
  const distanceTo = (element: HTMLElement): number => {
    const box = element.getBoundingClientRect();
    return Math.hypot(box.left - left, box.top - top);
  };
  const candidates = getAutoFocusableEls(area).filter((element) => !isField(element));
  const preferred = candidates.find((element) => element.matches('.focus-priority'));
  return preferred ?? candidates.sort((a, b) => distanceTo(a) - distanceTo(b))[0];
}

/**
 * What to focus instead of a lost place: its element if that is usable again, a replacement near it, or the place from
 * which its overlay was opened. Never a field, as the player leaves fields by pressing beside them.
 */
function findTarget(place: FocusPlace): HTMLElement | undefined {
  if (isFocusable(place.element) && !isField(place.element)) return place.element;
  for (const area of place.ancestors) {
    const replacement = replacementIn(area, place.box);
    if (replacement) return replacement;
  }
  // While the overlay is open, it may have nothing to focus for a while. Its entry is still needed when it closes.
  if (place.layer === getFocusRoot()) return undefined;
  const placeBefore = placesBeforeOpening.get(place.layer);
  placesBeforeOpening.delete(place.layer);
  return placeBefore && findTarget(placeBefore);
}

/**
 * True if the focused element can't be used: it is hidden, disabled or behind a dialog, or it is just the document's
 * body. Fields count as usable, since some can only be focused with the mouse.
 */
export function isFocusLost(): boolean {
  const focused = document.activeElement as HTMLElement;
  return !(isFocusable(focused) || isField(focused)) || isBehindDialog(focused);
}

/** Returns the focus to where it was, or else to the first element of the topmost layer. */
export function restoreFocus(): void {
  const root = getFocusRoot();
  const focused = document.activeElement as HTMLElement;
  // An element that was disabled or hidden can still have the focus: then its own place counts.
  const place = focused === document.body || isBehindDialog(focused) ? lastPlace : placeOf(focused);
  const target = place && findTarget(place);
  if (!target || !root.contains(target)) {
    const topmostLayer = root === document.body ? document.querySelector('main') : root;
    focusFirstEl(topmostLayer);
  } else if (target === place.element) {
    // Not scrolled into view: a press beside all controls, which restores the old element, must not scroll the page.
    focusEl(target);
  } else showAndFocus(target);
}

/** Call when another page opens: from then on, a lost focus goes to that page, not to where it was before. */
export const forgetLastPlace = (): void => void (lastPlace = undefined);

export const restoreLostFocus = (): void => void (isFocusLost() && restoreFocus());

/** Notes what has the focus now. If that is in a newly opened overlay, also notes where the focus was before. */
function onFocusIn({ target }: FocusEvent): void {
  const focused = target as Element;
  const layer = focused.closest(`${overlays}, main`) ?? document.body;
  const isNewOverlay = layer.matches(overlays) && layer !== currentLayer && !placesBeforeOpening.has(layer);
  if (lastPlace && isNewOverlay) placesBeforeOpening.set(layer, lastPlace);
  currentLayer = layer;
  boxWhenFocused = focused.getBoundingClientRect();
}

/** Notes where the focus was. If no other element gets it, restores it. */
function onFocusOut({ target, relatedTarget: nextFocused }: FocusEvent): void {
  lastPlace = placeOf(target as HTMLElement);
  if (!nextFocused) queueMicrotask(restoreLostFocus);
}

/** Restores the focus whenever its element vanishes, or the mouse is pressed beside all controls. Call once. */
export function watchLostFocus(): void {
  document.addEventListener('focusin', onFocusIn);
  document.addEventListener('focusout', onFocusOut);
}
