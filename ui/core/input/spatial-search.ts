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
/** An overlap of up to 1 px doesn't count: neighbours can have it by rounding. */
const overlapAcross = (a: Extent, b: Extent): boolean => gapAcross(a, b) < -1;

const isVisible = ({ near, far, low, high }: Extent): boolean => far > near && high > low;
/** True if an element lies farther in the direction of the move than the start. They may overlap a little. */
const liesBeyond = (start: Extent, { near, far }: Extent): boolean =>
  near >= middle(start.near, start.far) && middle(near, far) >= start.far;

/** Finds the elements of an area that lie beyond the start of a move, and measures how well each suits as its target. */
function candidatesIn(
  area: Element,
  elements: HTMLElement[],
  direction: Direction,
  startElement: Element,
): Candidate[] {
  const isHorizontal = !isVertical(direction);
  const visiblePart = visiblePartWithin(area);
  /** The visible part of an element's box, as seen from the move. */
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
    const isAhead = overlapAcross(extent, start);
    // More than 45° off the direction of the move.
    const isSteep = isHorizontal && tileElement === element && gapAside > gapAhead;
    const isDiagonallyAhead = !isSteep && liesBeyond(start, tile);
    const detour = isAhead ? 0 : detourPenalty(direction) + gapAside;
    return {
      element,
      ...extent,
      tile,
      isAhead,
      isReachable: isAhead || isDiagonallyAhead,
      isInTileAhead: isHorizontal && !isAhead && overlapAcross(tile, start),
      distance: gapAhead + detour,
    };
  };
  return elements
    .filter((element) => area.contains(element))
    .map(measure)
    .filter((candidate) => isVisible(candidate) && liesBeyond(start, candidate));
}

/**
 * Chooses the nearest candidate. If others stand in a line with it, such as the buttons of the next row, chooses the one
 * closest to the lane.
 */
function chooseNearest(candidates: readonly Candidate[], lane: number): Candidate | undefined {
  const [nearest, ...others] = candidates.toSorted((a, b) => a.distance - b.distance);
  if (!nearest) return undefined;
  const isInLine = ({ isAhead, near }: Candidate): boolean =>
    isAhead === nearest.isAhead && near < middle(nearest.near, nearest.far);
  const distanceToLane = ({ low, high }: Extent): number => Math.max(0, low - lane, lane - high);
  let best = nearest;
  for (const candidate of others.filter(isInLine))
    if (distanceToLane(candidate) < distanceToLane(best)) best = candidate;
  return best;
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
  // The bars lie above and below the page, so horizontal moves never go from one to the other.
  const page = start.closest('main');
  const mayReach = (element: Element): boolean => isVertical(direction) || element.closest('main') === page;
  const elements = getFocusableEls(root).filter((element) => element !== start && mayReach(element));
  for (const area of [...scrollAreasAround(start, direction), root]) {
    const candidates = candidatesIn(area, elements, direction, start);
    const reachable = candidates.filter(({ isReachable }) => isReachable);
    const target = chooseNearest(reachable, lane);
    // A horizontal move must not skip a tile just because none of its controls stands in the row of the start.
    const targetNear = target?.near ?? Infinity;
    const inSkippedTiles = candidates.filter(
      ({ isInTileAhead, tile }) => isInTileAhead && tile.far <= targetNear,
    );
    const next = chooseNearest(inSkippedTiles, lane) ?? target;
    if (next) return next.element;
  }
  return undefined;
}
