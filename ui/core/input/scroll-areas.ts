import type { Direction } from '../messages/buses.ts';
import { getFocusRoot } from './focus.ts';

export const isVertical = (direction: Direction): boolean => direction === 'up' || direction === 'down';
const isForward = (direction: Direction): boolean => direction === 'down' || direction === 'right';

/**
 * True if an element can scroll farther in a direction. Only that axis is measured, since this runs in every frame
 * while a stick scrolls.
 */
function canScroll(element: Element, direction: Direction): boolean {
  const [position, lastPosition] = isVertical(direction)
    ? [element.scrollTop, element.scrollHeight - element.clientHeight]
    : [element.scrollLeft, element.scrollWidth - element.clientWidth];
  // On scaled screens, positions have fractions, and scrolling can end up to 1 px before the last position.
  const isAtEnd = isForward(direction) ? position > lastPosition - 1 : position < 1;
  if (isAtEnd) return false;
  const { overflowX, overflowY } = getComputedStyle(element);
  return /auto|scroll/.test(isVertical(direction) ? overflowY : overflowX);
}

/** The ancestors of an element that can still scroll in a direction, the innermost first. */
export function* scrollAreasAround(element: Element, direction: Direction): Generator<Element, void> {
  for (let ancestor = element.parentElement; ancestor; ancestor = ancestor.parentElement)
    if (canScroll(ancestor, direction)) yield ancestor;
}

/** Scrolls the innermost area around the focused element, or else a long text, as texts can't get the focus. */
export function scrollAroundFocus(direction: Direction, distance: number, behavior: ScrollBehavior): void {
  const focused = document.activeElement;
  const [areaAroundFocus] = focused ? scrollAreasAround(focused, direction) : [];
  const texts = [...getFocusRoot().querySelectorAll('.scroll-text')];
  const area = areaAroundFocus ?? texts.find((text) => canScroll(text, direction));
  const offset = isForward(direction) ? distance : -distance;
  area?.scrollBy({ [isVertical(direction) ? 'top' : 'left']: offset, behavior });
}
