import { isBehindDialog } from '../layers/open-dialogs.ts';
import { isField } from '../utils/fields.ts';
import { focusEl, focusFirstEl, getFocusRoot, getHarmlessEls, isReachable, showAndFocus } from './focus.ts';

/** What opens over the page, and gives the focus back when it goes. */
const overlays = '.modal-container, .focus-holder, .sub-page';

interface FocusPlace {
  element: HTMLElement;
  /** From the inside out. */
  around: Element[];
  /** The page, or what has opened over it. */
  layer: Element;
  box: DOMRect;
}

/** Where the focus was last. */
let left: FocusPlace | undefined;
/** The layer that it is in. */
let layer: Element = document.body;
/** Where the focus came to. It can leave what is already hidden. */
let arrival = new DOMRect();
/** For each overlay, where the focus was before that opened. */
const origins = new WeakMap<Element, FocusPlace>();

function placeOf(element: HTMLElement): FocusPlace {
  const around = [];
  for (let area = element.parentElement; area && area !== layer; area = area.parentElement) around.push(area);
  return {
    element,
    around,
    layer,
    box: element.checkVisibility() ? element.getBoundingClientRect() : arrival,
  };
}

/** What is marked as the first place comes before what is nearest. */
function heir({ left: x, top: y }: DOMRect, area: Element): HTMLElement | undefined {
  const distanceTo = (element: HTMLElement): number => {
    const box = element.getBoundingClientRect();
    return Math.hypot(box.left - x, box.top - y);
  };
  const elements = getHarmlessEls(area).filter((element) => !isField(element));
  const marked = elements.find((element) => element.matches('.focus-priority'));
  return marked ?? elements.sort((one, other) => distanceTo(one) - distanceTo(other))[0];
}

/**
 * The place itself, or what has come in its place, or else where its overlay was opened. Never a field: that is
 * left with a press beside it.
 */
function findAgain(place: FocusPlace): HTMLElement | undefined {
  if (isReachable(place.element) && !isField(place.element)) return place.element;
  for (const area of place.around) {
    const found = heir(place.box, area);
    if (found) return found;
  }
  // What lies on top has nothing to press for a while, and still has to give the focus back.
  if (place.layer === getFocusRoot()) return undefined;
  const origin = origins.get(place.layer);
  origins.delete(place.layer);
  return origin && findAgain(origin);
}

/** Also on what can no longer be pressed. The mouse brings it to fields that nothing else reaches. */
export function isFocusLost(): boolean {
  const focused = document.activeElement as HTMLElement;
  return !(isReachable(focused) || isField(focused)) || isBehindDialog(focused);
}

/** Brings the focus back to where it was, or else to the first place of what lies on top. */
export function restoreFocus(): void {
  const root = getFocusRoot();
  const focused = document.activeElement as HTMLElement;
  // What can no longer be pressed may still have it.
  const place = focused === document.body || isBehindDialog(focused) ? left : placeOf(focused);
  const known = place && findAgain(place);
  // What comes in its place can be scrolled away. A press beside all controls scrolls nothing.
  if (known && root.contains(known)) (known === place?.element ? focusEl : showAndFocus)(known);
  else focusFirstEl(root === document.body ? document.querySelector('main') : root);
}

export const restoreLostFocus = (): void => void (isFocusLost() && restoreFocus());

/** Neither what vanishes nor a press beside all controls takes the focus along. Call once. */
export function keepFocus(): void {
  document.addEventListener('focusin', ({ target }) => {
    const entered = (target as Element).closest(`${overlays}, main`) ?? document.body;
    if (left && entered.matches(overlays) && entered !== layer && !origins.has(entered))
      origins.set(entered, left);
    layer = entered;
    arrival = (target as Element).getBoundingClientRect();
  });
  document.addEventListener('focusout', ({ target, relatedTarget }) => {
    left = placeOf(target as HTMLElement);
    if (!relatedTarget) queueMicrotask(restoreLostFocus);
  });
}
