import type { Direction } from '../messages/buses.ts';
import { clamp } from '../utils/numbers.ts';
import { targetBox } from './boxes.ts';
import { getFocusableEls, getFocusRoot, showAndFocus } from './focus.ts';
import { isFocusLost, restoreFocus } from './lost-focus.ts';
import { isRepeating } from './navigation-repeat.ts';
import { clearAutomaticFocus } from './press-guard.ts';
import { isVertical, scrollOn } from './scroll-areas.ts';
import { findNext } from './spatial-search.ts';

/**
 * The last move and its lane: the column (x) of vertical moves, the row (y) of horizontal ones, in px. Further moves
 * keep to the lane, also after a wide element whose middle lies elsewhere.
 */
let lastMove: { element: Element; isVertical: boolean; lane: number } | undefined;

function laneOf(element: Element, direction: Direction): number {
  const { left, top, right, bottom } = targetBox(element);
  const [low, high] = isVertical(direction) ? [left, right] : [top, bottom];
  const continuesLastMove = lastMove?.element === element && lastMove.isVertical === isVertical(direction);
  return continuesLastMove ? clamp(lastMove!.lane, low, high) : (low + high) / 2;
}

/** A view can set the target of a move itself, as a selector in an attribute such as `data-tv-focus-up`. */
function targetSetByView(element: Element, direction: Direction, root: Element): HTMLElement | undefined {
  const selector = element.getAttribute(`data-tv-focus-${direction}`);
  return selector ? getFocusableEls(root).find((target) => target.matches(selector)) : undefined;
}

/** Moves that follow so soon, in ms, scroll without animation: restarted each time, it would fall behind the focus. */
const INSTANT_SCROLL_TIME = 200;
let lastMoveTime = 0;

/** In a row whose focused element gets selected ("focus-chooses"), the focus enters at what is selected already. */
function entryTo(element: HTMLElement): HTMLElement {
  const row = element.closest('.focus-chooses');
  const isEntered = row && !row.contains(document.activeElement);
  return (isEntered && row.querySelector<HTMLElement>('.focus-priority')) || element;
}

function moveTo(element: HTMLElement): void {
  const now = performance.now();
  showAndFocus(entryTo(element), now - lastMoveTime < INSTANT_SCROLL_TIME ? 'instant' : 'smooth');
  clearAutomaticFocus();
  lastMoveTime = now;
}

/** How far a move scrolls when there is no further element in its direction, in px. */
const SCROLL_DISTANCE = 60;

/**
 * While a direction is held, the focus stays at least so long on each element, in ms, so that the player can stop
 * there.
 */
const SHORTEST_STAY = 80;

/** Moves the focus to the next element in a direction, or scrolls if there is none. */
export function moveFocus(direction: Direction): void {
  if (isRepeating() && performance.now() - lastMoveTime < SHORTEST_STAY) return;
  const root = getFocusRoot();
  const focused = document.activeElement;
  if (!focused || focused === root || !root.contains(focused)) {
    restoreFocus();
    // If all that is left are elements that never get the focus automatically, the player's move may reach them.
    return isFocusLost() ? stepFocus(1) : undefined;
  }
  const lane = laneOf(focused, direction);
  const element = targetSetByView(focused, direction, root) ?? findNext(direction, focused, lane, root);
  if (!element) {
    lastMoveTime = performance.now();
    return scrollOn(direction, SCROLL_DISTANCE, 'smooth');
  }
  lastMove = { element, isVertical: isVertical(direction), lane };
  moveTo(element);
}

/** Moves the focus to the next or previous element in document order. After the last one comes the first. */
export function stepFocus(step: 1 | -1): void {
  const elements = getFocusableEls(getFocusRoot());
  const focused = document.activeElement!;
  const isBeforeFocused = (element: Element): boolean =>
    (element.compareDocumentPosition(focused) & Node.DOCUMENT_POSITION_FOLLOWING) > 0;
  // The focused element can be missing in the list, such as a field inside a control. Then its neighbours count.
  const index = elements.includes(focused as HTMLElement)
    ? elements.indexOf(focused as HTMLElement)
    : elements.findLastIndex(isBeforeFocused) + (step < 0 ? 1 : 0);
  const element = elements.at((index + step) % elements.length);
  if (element) moveTo(element);
}
