import type { Direction } from '../messages/buses.ts';
import { labelBox, reachableBox, tileOf, visibleBoxes, type Box } from './boxes.ts';
import { getFocusableEls } from './focus.ts';
import { isVertical, scrollAreasAround } from './scroll-areas.ts';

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

/** How much farther off something beside the way seems to be. To the sides, a row is never left without need. */
const detourOf = (direction: Direction): number => (isVertical(direction) ? 150 : 100_000);

interface Candidate extends Extent {
  element: HTMLElement;
  tile: Extent;
  isAhead: boolean;
  /** Also what lies beside the way, but neither in a tile next to this one nor too steep. */
  isInSight: boolean;
  /** Only its tile lies on the way to the side. */
  isOffRow: boolean;
  distance: number;
}

const gapAcross = (one: Extent, other: Extent): number =>
  Math.max(one.low, other.low) - Math.min(one.high, other.high);

const isShown = ({ near, far, low, high }: Extent): boolean => far > near && high > low;
const liesBeyond = (from: Extent, { near, far }: Extent): boolean =>
  near >= middle(from.near, from.far) && middle(near, far) >= from.far;

function candidatesIn(
  area: Element,
  elements: HTMLElement[],
  direction: Direction,
  from: Element,
): Candidate[] {
  const isUpright = isVertical(direction);
  const visible = visibleBoxes(area);
  const extentIn = (element: Element, box: Box): Extent => extentOf[direction](visible(element, box));
  const boxOf = (element: Element): Box =>
    !isUpright && element.contains(from) ? labelBox(element) : reachableBox(element);
  const start = extentIn(from, boxOf(from));

  const measure = (element: HTMLElement): Candidate => {
    const extent = extentIn(element, boxOf(element));
    const around = tileOf(element, from);
    const tile = extentIn(element, around.getBoundingClientRect());
    const way = Math.max(0, extent.near - start.far);
    const aside = gapAcross(extent, start);
    const isAhead = aside < -1;
    const isSteep = !isUpright && around === element && aside > way;
    return {
      element,
      ...extent,
      tile,
      isAhead,
      isInSight: isAhead || (!isSteep && liesBeyond(start, tile)),
      isOffRow: !isUpright && !isAhead && gapAcross(tile, start) < -1,
      distance: way + (isAhead ? 0 : detourOf(direction) + aside),
    };
  };
  return elements
    .filter((element) => area.contains(element))
    .map(measure)
    .filter((one) => isShown(one) && liesBeyond(start, one));
}

/** The nearest row that lies ahead, and in it what is closest to the lane. */
function choose(candidates: Candidate[], lane: number): Candidate | undefined {
  const [first, ...others] = candidates.sort((one, other) => one.distance - other.distance);
  if (!first) return undefined;
  const offLane = ({ low, high }: Extent): number => Math.max(0, low - lane, lane - high);
  return others
    .filter(({ isAhead, near }) => isAhead === first.isAhead && near < middle(first.near, first.far))
    .reduce((best, one) => (offLane(one) < offLane(best) ? one : best), first);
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
  const page = from.closest('main');
  const elements = getFocusableEls(root).filter(
    // The bars lie above and below a page, never beside it.
    (element) => element !== from && (isVertical(direction) || element.closest('main') === page),
  );
  for (const area of [...scrollAreasAround(from, direction), root]) {
    const candidates = candidatesIn(area, elements, direction, from);
    const inSight = candidates.filter(({ isInSight }) => isInSight);
    const found = choose(inSight, lane);
    // A tile is not leapt over because nothing in it stands in this row.
    const end = found?.near ?? Infinity;
    const passed = candidates.filter(({ isOffRow, tile }) => isOffRow && tile.far <= end);
    const next = choose(passed, lane) ?? found;
    if (next) return next.element;
  }
  return undefined;
}
