import type { Direction } from '../messages/buses.ts';
import { clamp } from '../utils/numbers.ts';
import { getFocusableEls } from './focus.ts';
import { isVertical, scrollAreasAround } from './scroll-areas.ts';

type Box = Pick<DOMRect, 'left' | 'top' | 'right' | 'bottom'>;

/** A box as a move sees it: from near to far along the way, from low to high across it. */
interface Extent {
  near: number;
  far: number;
  low: number;
  high: number;
}

const extentOf: Readonly<Record<Direction, (box: Box) => Extent>> = {
  down: ({ left, top, right, bottom }) => ({ near: top, far: bottom, low: left, high: right }),
  up: ({ left, top, right, bottom }) => ({ near: -bottom, far: -top, low: left, high: right }),
  right: ({ left, top, right, bottom }) => ({ near: left, far: right, low: top, high: bottom }),
  left: ({ left, top, right, bottom }) => ({ near: -right, far: -left, low: top, high: bottom }),
};

const middle = (from: number, to: number): number => (from + to) / 2;

const limited = ({ left, top, right, bottom }: Box, area: Box): Box => ({
  left: clamp(left, area.left, area.right),
  top: clamp(top, area.top, area.bottom),
  right: clamp(right, area.left, area.right),
  bottom: clamp(bottom, area.top, area.bottom),
});

/** Where an element can be gone to. One with others inside is reached by its head, above them. */
export function reachableBox(element: Element): Box {
  const { left, top, right, bottom } = element.getBoundingClientRect();
  const [inner] = getFocusableEls(element);
  return { left, top, right, bottom: inner ? Math.max(inner.getBoundingClientRect().top, top + 1) : bottom };
}

const everywhere: Box = { left: -Infinity, top: -Infinity, right: Infinity, bottom: Infinity };

/** Measures what can be seen of an element: areas that scroll inside the root hide the rest. */
function visibleBoxes(root: Element): (element: Element) => Box {
  const areas = new Map<Element, Box>([[root, everywhere]]);
  const areaIn = (element: Element | null): Box => {
    if (!element) return everywhere;
    const known = areas.get(element);
    if (known) return known;
    const around = areaIn(element.parentElement);
    const isOpen = getComputedStyle(element).overflow === 'visible';
    const area = isOpen ? around : limited(element.getBoundingClientRect(), around);
    areas.set(element, area);
    return area;
  };
  return (element) => limited(reachableBox(element), areaIn(element.parentElement));
}

/** How much farther off something beside the way seems to be. To the sides, a row is never left without need. */
const detourOf = (direction: Direction): number => (isVertical(direction) ? 150 : 100_000);

interface Candidate extends Extent {
  element: HTMLElement;
  isAhead: boolean;
  distance: number;
}

function candidate(element: HTMLElement, extent: Extent, from: Extent, detour: number): Candidate {
  const overlap = Math.min(extent.high, from.high) - Math.max(extent.low, from.low);
  const isAhead = overlap > 1;
  const distance = Math.max(0, extent.near - from.far) + (isAhead ? 0 : detour - overlap);
  return { element, ...extent, isAhead, distance };
}

const isShown = ({ near, far, low, high }: Extent): boolean => far > near && high > low;
const liesBeyond = (from: Extent, { near, far }: Extent): boolean =>
  near >= middle(from.near, from.far) && middle(near, far) >= from.far;

/** The nearest row that lies ahead, and in it what is closest to the lane. */
function choose(candidates: Candidate[], lane: number): HTMLElement | undefined {
  const [first, ...others] = candidates.sort((one, other) => one.distance - other.distance);
  if (!first) return undefined;
  const offLane = ({ low, high }: Extent): number => Math.max(0, low - lane, lane - high);
  return others
    .filter(({ isAhead, near }) => isAhead === first.isAhead && near < middle(first.near, first.far))
    .reduce((best, one) => (offLane(one) < offLane(best) ? one : best), first).element;
}

/**
 * The next element in a direction, as the user sees it. The lane is where the way runs: across it, in the
 * window's coordinates. An area that can be scrolled on is searched to its end before the focus leaves it.
 */
export function findNext(
  direction: Direction,
  from: Element,
  lane: number,
  root: Element,
): HTMLElement | undefined {
  const elements = getFocusableEls(root).filter((element) => element !== from);
  // The bars lie above and below a page, never beside it.
  const widest = (!isVertical(direction) && from.closest('main')) || root;
  for (const area of [...scrollAreasAround(from, direction), widest]) {
    const boxOf = visibleBoxes(area);
    const start = extentOf[direction](boxOf(from));
    const candidates = elements
      .filter((element) => area.contains(element))
      .map((element) => candidate(element, extentOf[direction](boxOf(element)), start, detourOf(direction)))
      .filter((one) => isShown(one) && liesBeyond(start, one));
    const found = choose(candidates, lane);
    if (found) return found;
  }
  return undefined;
}
