import { isBehindDialog } from '../layers/open-dialogs.ts';
import { isFormField } from '../utils/fields.ts';
import {
  focusEl,
  focusFirstEl,
  getAutoFocusableEls,
  getFocusRoot,
  isFocusable,
  showAndFocus,
} from './focus.ts';

/** Overlays are elements that open over the page. When one closes, the focus returns to where it was before. */
const overlaySelector = '.modal-container, .focus-holder, .sub-page';

/** Where an element was while it had the focus. If it has vanished since, the focus can go to an element nearby. */
interface FocusPlace {
  element: HTMLElement;
  /** The element's ancestors within its layer, the innermost first. */
  ancestors: Element[];
  /** The page, or the overlay that the element is in. */
  layer: Element;
  box: DOMRect;
}

/** Where the focus was before it moved on or was lost. */
let lastPlace: FocusPlace | undefined;
let focusedLayer: Element = document.body;
/** The focused element's box when it got the focus: when the focus leaves, the element may already be hidden. */
let boxWhenFocused = new DOMRect();
/** For each open overlay, the place to which the focus returns when the overlay closes. */
const returnPlaces = new WeakMap<Element, FocusPlace>();

/** The elements around an element, the innermost first, up to its layer. */
function ancestorsWithin(layer: Element, element: Element): Element[] {
  const ancestors = [];
  for (let parent = element.parentElement; parent && parent !== layer; parent = parent.parentElement)
    ancestors.push(parent);
  return ancestors;
}

/** Returns the place of the element that has the focus, or is just losing it. */
function placeOfFocused(element: HTMLElement): FocusPlace {
  // A hidden element has no box any more.
  const box = element.checkVisibility() ? element.getBoundingClientRect() : boxWhenFocused;
  return { element, ancestors: ancestorsWithin(focusedLayer, element), layer: focusedLayer, box };
}

/** False for form fields. The player leaves a field by pressing beside it, so the focus must not return by itself. */
const mayRegainFocus = (element: HTMLElement): boolean => !isFormField(element);

/** Finds an element to focus in place of a lost one: that with the class "focus-priority", or else the nearest one. */
function replacementIn(area: Element, { left, top }: DOMRect): HTMLElement | undefined {
  const distanceTo = (element: HTMLElement): number => {
    const box = element.getBoundingClientRect();
    return Math.hypot(box.left - left, box.top - top);
  };
  const candidates = getAutoFocusableEls(area).filter(mayRegainFocus);
  const preferred = candidates.find((element) => element.matches('.focus-priority'));
  return preferred ?? candidates.sort((a, b) => distanceTo(a) - distanceTo(b))[0];
}

/** Returns the return place of a closed overlay, and forgets it: the overlay can open again from elsewhere. */
function takeReturnPlace(closedOverlay: Element): FocusPlace | undefined {
  const place = returnPlaces.get(closedOverlay);
  returnPlaces.delete(closedOverlay);
  return place;
}

/**
 * Returns the element of a place if it can be focused, or else one near it. If the place was in an overlay that has
 * closed, also searches near the place to which the focus returns.
 */
function focusTargetNear(place: FocusPlace): HTMLElement | undefined {
  if (isFocusable(place.element) && mayRegainFocus(place.element)) return place.element;
  for (const area of place.ancestors) {
    const replacement = replacementIn(area, place.box);
    if (replacement) return replacement;
  }
  // An open dialog keeps the focus, even if it has nothing to focus for a while.
  const mustStayInLayer = place.layer === getFocusRoot();
  if (mustStayInLayer) return undefined;
  const returnPlace = takeReturnPlace(place.layer);
  return returnPlace && focusTargetNear(returnPlace);
}

/**
 * True if the focused element is gone, disabled or behind a dialog. Form fields never count as disabled, as some can
 * only be focused with the mouse.
 */
export function isFocusLost(): boolean {
  const focused = document.activeElement as HTMLElement;
  return !(isFocusable(focused) || isFormField(focused)) || isBehindDialog(focused);
}

/** Returns the place near which the focus is restored. */
function placeOfLostFocus(): FocusPlace | undefined {
  const focused = document.activeElement as HTMLElement;
  const isNothingFocused = focused === document.body || isBehindDialog(focused);
  // An element that was disabled or hidden can still have the focus.
  return isNothingFocused ? lastPlace : placeOfFocused(focused);
}

/** Focuses the element that had the focus last, or one near it, or else the first one of the topmost layer. */
export function restoreFocus(): void {
  const root = getFocusRoot();
  const place = placeOfLostFocus();
  const target = place && focusTargetNear(place);
  const isTargetOnTop = !!target && root.contains(target);
  if (!isTargetOnTop) {
    // Without a dialog, the page gets the focus, and not the program's bars.
    const topmostLayer = root === document.body ? document.querySelector('main') : root;
    focusFirstEl(topmostLayer);
    return;
  }
  // The player can have pressed the mouse beside all controls. Then the same element gets the focus back, and the page
  // must not scroll to it.
  const isSameElement = target === place.element;
  if (isSameElement) focusEl(target);
  else showAndFocus(target);
}

/** Call when another page opens behind a dialog: when the dialog closes, the focus then goes to the new page. */
export function forgetLastPlace(): void {
  lastPlace = undefined;
}

export function restoreLostFocus(): void {
  if (isFocusLost()) restoreFocus();
}

/** Called when the focus enters a layer from another one. */
function onLayerEntered(layer: Element, previousPlace: FocusPlace | undefined): void {
  const isOverlay = layer.matches(overlaySelector);
  // An overlay that was open before keeps its return place: the focus only comes back from a dialog above it.
  const wasOpenBefore = returnPlaces.has(layer);
  if (isOverlay && !wasOpenBefore && previousPlace) returnPlaces.set(layer, previousPlace);
}

/** Notes where the focus is now. `onFocusOut` has already noted the place that it has left. */
function onFocusIn({ target }: FocusEvent): void {
  const focused = target as Element;
  const layer = focused.closest(`${overlaySelector}, main`) ?? document.body;
  if (layer !== focusedLayer) onLayerEntered(layer, lastPlace);
  focusedLayer = layer;
  boxWhenFocused = focused.getBoundingClientRect();
}

/** Notes the place that the focus leaves, and restores the focus if no other element gets it. */
function onFocusOut({ target, relatedTarget: nextFocused }: FocusEvent): void {
  lastPlace = placeOfFocused(target as HTMLElement);
  // Waits until the current script has finished: it may be replacing the focused element just now.
  if (!nextFocused) queueMicrotask(restoreLostFocus);
}

/** Restores the focus whenever its element vanishes, or the player presses the mouse beside all controls. Call once. */
export function watchLostFocus(): void {
  document.addEventListener('focusin', onFocusIn);
  document.addEventListener('focusout', onFocusOut);
}
