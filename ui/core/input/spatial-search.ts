import type { Direction } from '../messages/buses.ts';
import { labelBox, targetBox, tileOf, visiblePartWithin, type Box } from './boxes.ts';
import { getFocusableEls } from './focus.ts';
import { isVertical, scrollAreasAround } from './scroll-areas.ts';

/** A box as seen from a move: `near` to `far` in the direction of the move, `low` to `high` across it. */
interface Extent {
  near: number;
  far: number;
  low: number;
  high: number;
}

const toExtent: Readonly<Record<Direction, (box: Box) => Extent>> = {
  down: ({ left, top, right, bottom }) => ({ near: top, far: bottom, low: left, high: right }),
  up: ({ left, top, right, bottom }) => ({ near: -bottom, far: -top, low: left, high: right }),
  right: ({ left, top, right, bottom }) => ({ near: left, far: right, low: top, high: bottom }),
  left: ({ left, top, right, bottom }) => ({ near: -right, far: -left, low: top, high: bottom }),
};

const middle = (from: number, to: number): number => (from + to) / 2;

/**
 * Added to the distance of elements that don't lie straight ahead, in px. It is so high for horizontal moves that they
 * leave their row only if there is nothing else in it.
 */
const detourPenalty = (direction: Direction): number => (isVertical(direction) ? 150 : 100_000);

interface Candidate extends Extent {
  element: HTMLElement;
  /** The outermost control that the element is in, but not the start. Often the element itself. */
  tile: Extent;
  /** Overlaps the start across the direction: a straight move hits it. */
  isAhead: boolean;
  /** Lies ahead, or diagonally ahead: not in a tile beside the start, and for horizontal moves at most 45° off. */
  isReachable: boolean;
  /** For horizontal moves: only the element's tile lies ahead, not the element itself. */
  isInTileAhead: boolean;
  distance: number;
}

/** The gap between two boxes across the direction; negative where they overlap. */
const gapAcross = (a: Extent, b: Extent): number => Math.max(a.low, b.low) - Math.min(a.high, b.high);

const isVisible = ({ near, far, low, high }: Extent): boolean => far > near && high > low;
const liesBeyond = (start: Extent, { near, far }: Extent): boolean =>
  near >= middle(start.near, start.far) && middle(near, far) >= start.far;

function candidatesIn(
  area: Element,
  elements: HTMLElement[],
  direction: Direction,
  startElement: Element,
): Candidate[] {
  const isHorizontal = !isVertical(direction);
  const visiblePart = visiblePartWithin(area);
  const extentOf = (element: Element, box: Box): Extent => toExtent[direction](visiblePart(element, box));
  const boxOf = (element: Element): Box =>
    isHorizontal && element.contains(startElement) ? labelBox(element) : targetBox(element);
  const start = extentOf(startElement, boxOf(startElement));

  const measure = (element: HTMLElement): Candidate => {
    const extent = extentOf(element, boxOf(element));
    const tileElement = tileOf(element, startElement);
    const tile = extentOf(element, tileElement.getBoundingClientRect());
    const gapAhead = Math.max(0, extent.near - start.far);
    const gapAside = gapAcross(extent, start);
    const isAhead = gapAside < -1;
    const isSteep = isHorizontal && tileElement === element && gapAside > gapAhead;
    return {
      element,
      ...extent,
      tile,
      isAhead,
      isReachable: isAhead || (!isSteep && liesBeyond(start, tile)),
      isInTileAhead: isHorizontal && !isAhead && gapAcross(tile, start) < -1,
      distance: gapAhead + (isAhead ? 0 : detourPenalty(direction) + gapAside),
    };
  };
  return elements
    .filter((element) => area.contains(element))
    .map(measure)
    .filter((candidate) => isVisible(candidate) && liesBeyond(start, candidate));
}

/** Of the nearest candidate and those that stand in a line with it, the one closest to the lane. */
function choose(candidates: Candidate[], lane: number): Candidate | undefined {
  const [nearest, ...others] = candidates.sort((a, b) => a.distance - b.distance);
  if (!nearest) return undefined;
  const distanceToLane = ({ low, high }: Extent): number => Math.max(0, low - lane, lane - high);
  return others
    .filter(({ isAhead, near }) => isAhead === nearest.isAhead && near < middle(nearest.near, nearest.far))
    .reduce(
      (best, candidate) => (distanceToLane(candidate) < distanceToLane(best) ? candidate : best),
      nearest,
    );
}

/**
 * Finds the next element in a direction by its position on the screen. The lane is the column (x) of vertical moves or
 * the row (y) of horizontal ones, in px. An area that can still scroll is searched first, so the focus leaves it only
 * at its end.
 */
export function findNext(
  direction: Direction,
  start: Element,
  lane: number,
  root: Element,
): HTMLElement | undefined {
  const page = start.closest('main');
  const elements = getFocusableEls(root).filter(
    // The bars lie above and below the page, so horizontal moves never go from one to the other.
    (element) => element !== start && (isVertical(direction) || element.closest('main') === page),
  );
  for (const area of [...scrollAreasAround(start, direction), root]) {
    const candidates = candidatesIn(area, elements, direction, start);
    const reachable = candidates.filter(({ isReachable }) => isReachable);
    const target = choose(reachable, lane);
    // A horizontal move must not skip a tile just because none of its controls stands in the row of the start.
    const targetNear = target?.near ?? Infinity;
    const inSkippedTiles = candidates.filter(
      ({ isInTileAhead, tile }) => isInTileAhead && tile.far <= targetNear,
    );
    const next = choose(inSkippedTiles, lane) ?? target;
    if (next) return next.element;
  }
  return undefined;
}
