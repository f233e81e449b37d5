import type { Direction } from '../messages/buses.ts';
import { clamp } from '../utils/numbers.ts';
import { targetBox } from './boxes.ts';
import { getFocusableEls, getFocusRoot, showAndFocus } from './focus.ts';
import { isFocusLost, restoreFocus } from './lost-focus.ts';
import { isRepeating } from './navigation-repeat.ts';
import { clearAutomaticFocus } from './press-guard.ts';
import { isVertical, scrollAroundFocus } from './scroll-areas.ts';
import { findMoveTarget } from './spatial-search.ts';

interface Move {
  element: Element;
  isVertical: boolean;
  /**
   * The x of the column or the y of the row that the focus keeps to, in px. So it returns to the same column after a
   * wide element whose middle lies elsewhere.
   */
  lane: number;
}
let lastMove: Move | undefined;

/** The column or row to which a move keeps: that of the last move if this one continues it, or else the element's. */
function laneOf(element: Element, direction: Direction): number {
  const { left, top, right, bottom } = targetBox(element);
  const [low, high] = isVertical(direction) ? [left, right] : [top, bottom];
  const continuesLastMove = lastMove?.element === element && lastMove.isVertical === isVertical(direction);
  return continuesLastMove ? clamp(lastMove!.lane, low, high) : (low + high) / 2;
}

/** A view can choose the target of a move, by a selector in an attribute such as `data-tv-focus-up`. */
function targetSetByView(element: Element, direction: Direction, root: Element): HTMLElement | undefined {
  const selector = element.getAttribute(`data-tv-focus-${direction}`);
  return selector ? getFocusableEls(root).find((target) => target.matches(selector)) : undefined;
}

/** In ms. Moves that follow each other faster scroll without animation, as it would fall behind the focus. */
const INSTANT_SCROLL_TIME = 200;
let lastMoveTime = 0;

/**
 * In a group with the class "enter-at-selected", the focus enters at the selected element. So the selection stays the
 * same if the focus itself selects, or if the player presses a key once too often.
 */
function entryTo(element: HTMLElement): HTMLElement {
  const group = element.closest('.enter-at-selected');
  if (!group || group.contains(document.activeElement)) return element;
  return group.querySelector<HTMLElement>('.focus-priority') ?? element;
}

function moveTo(element: HTMLElement): void {
  const now = performance.now();
  const isSoonAfterLastMove = now - lastMoveTime < INSTANT_SCROLL_TIME;
  showAndFocus(entryTo(element), isSoonAfterLastMove ? 'instant' : 'smooth');
  clearAutomaticFocus();
  lastMoveTime = now;
}

/** How far a move scrolls if there is no further element in its direction, in px. */
const SCROLL_DISTANCE = 60;

/** In ms. If a held direction moved the focus faster, the player couldn't stop at the right element. */
const MIN_MOVE_INTERVAL = 80;

/** Call when a direction has no further element. */
function scrollInstead(direction: Direction): void {
  // Also limits how often a held direction scrolls.
  lastMoveTime = performance.now();
  scrollAroundFocus(direction, SCROLL_DISTANCE, 'smooth');
}

/** Focuses an element after the focus was lost. */
function regainFocus(): void {
  restoreFocus();
  // `restoreFocus` never chooses controls such as "delete". If there are no others, one of them gets the focus.
  if (isFocusLost()) stepFocus(1);
}

/**
 * Moves the focus to the next element in a direction, or scrolls if there is none. If nothing has the focus, only
 * restores it.
 */
export function moveFocus(direction: Direction): void {
  const isTooSoon = isRepeating() && performance.now() - lastMoveTime < MIN_MOVE_INTERVAL;
  if (isTooSoon) return;
  const root = getFocusRoot();
  const focused = document.activeElement;
  const isFocusInRoot = focused && focused !== root && root.contains(focused);
  if (!isFocusInRoot) return regainFocus();

  const lane = laneOf(focused, direction);
  const target = targetSetByView(focused, direction, root) ?? findMoveTarget(direction, focused, lane, root);
  if (!target) return scrollInstead(direction);
  lastMove = { element: target, isVertical: isVertical(direction), lane };
  moveTo(target);
}

/** Moves the focus to the next or previous element in the document. After the last one comes the first. */
export function stepFocus(step: 1 | -1): void {
  const elements = getFocusableEls(getFocusRoot());
  const focused = document.activeElement!;
  // The list can lack the focused element, such as a field inside a control, so positions are compared.
  const isAfterFocus = (element: Element): boolean =>
    (focused.compareDocumentPosition(element) & Node.DOCUMENT_POSITION_FOLLOWING) > 0;
  const isBeforeFocus = (element: Element): boolean =>
    (focused.compareDocumentPosition(element) & Node.DOCUMENT_POSITION_PRECEDING) > 0;
  const target =
    step === 1
      ? (elements.find(isAfterFocus) ?? elements[0])
      : (elements.findLast(isBeforeFocus) ?? elements.at(-1));
  if (target) moveTo(target);
}
