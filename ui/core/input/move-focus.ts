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

/** The lane in which a move from this element goes on: that of the last move, or else the element's middle. */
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

/** Focuses an element to which the player has moved, and scrolls it into view. */
function moveTo(element: HTMLElement): void {
  const now = performance.now();
  const isSoonAfterLast = now - lastMoveTime < INSTANT_SCROLL_TIME;
  showAndFocus(entryTo(element), isSoonAfterLast ? 'instant' : 'smooth');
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

/** For the case that no element has the focus: gives it to one, instead of moving it. */
function regainFocus(): void {
  restoreFocus();
  // If all that is left are elements that never get the focus automatically, the player's move may reach them.
  if (isFocusLost()) stepFocus(1);
}

/** Moves the focus to the next element in a direction, or scrolls if there is none. */
export function moveFocus(direction: Direction): void {
  if (isRepeating() && performance.now() - lastMoveTime < SHORTEST_STAY) return;
  const root = getFocusRoot();
  const focused = document.activeElement;
  if (!focused || focused === root || !root.contains(focused)) return regainFocus();

  const lane = laneOf(focused, direction);
  const target = targetSetByView(focused, direction, root) ?? findNext(direction, focused, lane, root);
  if (target) {
    lastMove = { element: target, isVertical: isVertical(direction), lane };
    moveTo(target);
  } else {
    lastMoveTime = performance.now();
    scrollOn(direction, SCROLL_DISTANCE, 'smooth');
  }
}

/** Moves the focus to the next (1) or previous (-1) element in document order. After the last one comes the first. */
export function stepFocus(step: 1 | -1): void {
  const elements = getFocusableEls(getFocusRoot());
  const focused = document.activeElement as HTMLElement;
  let index = elements.indexOf(focused);
  if (index < 0) {
    // The focused element is not in the list, such as a field inside a control. The step begins at its neighbour.
    const isBeforeFocused = (element: Element): boolean =>
      (element.compareDocumentPosition(focused) & Node.DOCUMENT_POSITION_FOLLOWING) > 0;
    const indexBefore = elements.findLastIndex(isBeforeFocused);
    index = step > 0 ? indexBefore : indexBefore + 1;
  }
  const target = elements.at((index + step) % elements.length);
  if (target) moveTo(target);
}
