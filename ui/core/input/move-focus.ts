import type { Direction } from '../messages/buses.ts';
import { clamp } from '../utils/numbers.ts';
import { forgetFreshFocus } from './fresh-focus.ts';
import { reachableBox } from './boxes.ts';
import { getFocusableEls, getFocusRoot, showAndFocus } from './focus.ts';
import { isFocusLost, restoreFocus } from './lost-focus.ts';
import { isRepeating } from './navigation-repeat.ts';
import { isVertical, scrollOn } from './scroll-areas.ts';
import { findNext } from './spatial-search.ts';

/** Where the last moves ran, so that a wide element on the way does not shift the next ones. */
let last: { element: Element; isVertical: boolean; lane: number } | undefined;

function laneOf(element: Element, direction: Direction): number {
  const { left, top, right, bottom } = reachableBox(element);
  const [low, high] = isVertical(direction) ? [left, right] : [top, bottom];
  const goesOn = last?.element === element && last.isVertical === isVertical(direction);
  return goesOn ? clamp(last!.lane, low, high) : (low + high) / 2;
}

/** A view may name the target of a move itself. */
function namedTarget(element: Element, direction: Direction, root: Element): HTMLElement | undefined {
  const selector = element.getAttribute(`data-tv-focus-${direction}`);
  return selector ? getFocusableEls(root).find((target) => target.matches(selector)) : undefined;
}

/** A scrolling that is started anew so soon would fall behind the focus. */
const HASTE = 200;
let lastShown = 0;

/** Where the focus chooses, it comes from outside to what is chosen already. */
function entryTo(element: HTMLElement): HTMLElement {
  const row = element.closest('.focus-chooses');
  const isEntered = row && !row.contains(document.activeElement);
  return (isEntered && row.querySelector<HTMLElement>('.focus-priority')) || element;
}

function show(element: HTMLElement): void {
  const now = performance.now();
  showAndFocus(entryTo(element), now - lastShown < HASTE ? 'instant' : 'smooth');
  forgetFreshFocus();
  lastShown = now;
}

/** What one move scrolls when there is nothing more to go to, in px. */
const SCROLL = 60;

/** While a direction is held, the focus stays long enough at each place for a thumb to stop there, in ms. */
const SHORTEST_STAY = 80;

export function moveFocus(direction: Direction): void {
  if (isRepeating() && performance.now() - lastShown < SHORTEST_STAY) return;
  const root = getFocusRoot();
  const focused = document.activeElement;
  if (!focused || focused === root || !root.contains(focused)) {
    restoreFocus();
    // What never gets the focus by itself can be all that is left.
    return isFocusLost() ? stepFocus(1) : undefined;
  }
  const lane = laneOf(focused, direction);
  const element = namedTarget(focused, direction, root) ?? findNext(direction, focused, lane, root);
  if (!element) {
    lastShown = performance.now();
    return scrollOn(direction, SCROLL, 'smooth');
  }
  last = { element, isVertical: isVertical(direction), lane };
  show(element);
}

/** Forwards or backwards in the order of the document, and round at the end. */
export function stepFocus(step: 1 | -1): void {
  const elements = getFocusableEls(getFocusRoot());
  const focused = document.activeElement!;
  const isPast = (element: Element): boolean =>
    (element.compareDocumentPosition(focused) & Node.DOCUMENT_POSITION_FOLLOWING) > 0;
  // A field inside a control can have the focus without being one of them.
  const place = elements.includes(focused as HTMLElement)
    ? elements.indexOf(focused as HTMLElement)
    : elements.findLastIndex(isPast) + (step < 0 ? 1 : 0);
  const element = elements.at((place + step) % elements.length);
  if (element) show(element);
}
