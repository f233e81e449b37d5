import type { Direction } from '../messages/buses.ts';
import { getFocusRoot } from './focus.ts';

export const isVertical = (direction: Direction): boolean => direction === 'up' || direction === 'down';
const isForward = (direction: Direction): boolean => direction === 'down' || direction === 'right';

function canScroll(element: Element, direction: Direction): boolean {
  // Asked in each frame that a stick scrolls in, so nothing else is measured.
  const [place, room] = isVertical(direction)
    ? [element.scrollTop, element.scrollHeight - element.clientHeight]
    : [element.scrollLeft, element.scrollWidth - element.clientWidth];
  // Places have fractions where the screen is scaled.
  if (isForward(direction) ? place > room - 1 : place < 1) return false;
  const { overflowX, overflowY } = getComputedStyle(element);
  return /auto|scroll/.test(isVertical(direction) ? overflowY : overflowX);
}

/** The elements around this one that can still be scrolled in the direction, the innermost first. */
export function* scrollAreasAround(element: Element, direction: Direction): Generator<Element, void> {
  for (let around = element.parentElement; around; around = around.parentElement)
    if (canScroll(around, direction)) yield around;
}

/** Scrolls around the focused element, or else a text beside it, which has nothing that could take the focus. */
export function scrollOn(direction: Direction, distance: number, behavior: ScrollBehavior): void {
  const focused = document.activeElement;
  const [around] = focused ? scrollAreasAround(focused, direction) : [];
  const area =
    around ?? [...getFocusRoot().querySelectorAll('.scroll-text')].find((text) => canScroll(text, direction));
  const way = isForward(direction) ? distance : -distance;
  area?.scrollBy({ [isVertical(direction) ? 'top' : 'left']: way, behavior });
}
