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

/** A button or two beside its label, rather than a whole tile. */
const isLine = (box: DOMRect, inner: DOMRect): boolean => box.height < 4 * inner.height;

/** Where an element can be gone to. A tile with others inside is reached by its head, above them. */
export function reachableBox(element: Element): Box {
  const box = element.getBoundingClientRect();
  const { left, top, right, bottom } = box;
  const inner = getFocusableEls(element)[0]?.getBoundingClientRect();
  return { left, top, right, bottom: inner && !isLine(box, inner) ? Math.max(inner.top, top + 1) : bottom };
}

/** To the sides, a line that the focus is in ends where its first button begins. */
function labelBox(element: Element): Box {
  const box = reachableBox(element);
  const inner = getFocusableEls(element)[0]?.getBoundingClientRect();
  return inner && inner.top < box.bottom ? { ...box, right: Math.max(inner.left, box.left + 1) } : box;
}

const everywhere: Box = { left: -Infinity, top: -Infinity, right: Infinity, bottom: Infinity };

/** Measures what can be seen of an element: areas that scroll inside the root hide the rest. */
function visibleBoxes(root: Element): (element: Element, box: Box) => Box {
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
  return (element, box) => limited(box, areaIn(element.parentElement));
}

/** How much farther off something beside the way seems to be. To the sides, a row is never left without need. */
const detourOf = (direction: Direction): number => (isVertical(direction) ? 150 : 100_000);

interface Candidate extends Extent {
  element: HTMLElement;
  isAhead: boolean;
  distance: number;
}

const gapAcross = (one: Extent, other: Extent): number =>
  Math.max(one.low, other.low) - Math.min(one.high, other.high);

function candidate(element: HTMLElement, extent: Extent, from: Extent, detour: number): Candidate {
  const gap = gapAcross(extent, from);
  const isAhead = gap < -1;
  const distance = Math.max(0, extent.near - from.far) + (isAhead ? 0 : detour + gap);
  return { element, ...extent, isAhead, distance };
}

const isShown = ({ near, far, low, high }: Extent): boolean => far > near && high > low;
const liesBeyond = (from: Extent, { near, far }: Extent): boolean =>
  near >= middle(from.near, from.far) && middle(near, far) >= from.far;

/** The nearest row that lies ahead, and in it what is closest to the lane. */
function choose(candidates: Candidate[], lane: number): Candidate | undefined {
  const [first, ...others] = candidates.sort((one, other) => one.distance - other.distance);
  if (!first) return undefined;
  const offLane = ({ low, high }: Extent): number => Math.max(0, low - lane, lane - high);
  return others
    .filter(({ isAhead, near }) => isAhead === first.isAhead && near < middle(first.near, first.far))
    .reduce((best, one) => (offLane(one) < offLane(best) ? one : best), first);
}

/** The outermost control around an element that the way does not start in. */
function tileOf(element: Element, from: Element): Element {
  const around = element.parentElement?.closest('.focusable');
  return around && !around.contains(from) ? tileOf(around, from) : element;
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
  const isUpright = isVertical(direction);
  const extent = extentOf[direction];
  const page = from.closest('main');
  const elements = getFocusableEls(root).filter(
    // The bars lie above and below a page, never beside it.
    (element) => element !== from && (isUpright || element.closest('main') === page),
  );
  const boxOf = (element: Element): Box =>
    !isUpright && element.contains(from) ? labelBox(element) : reachableBox(element);

  for (const area of [...scrollAreasAround(from, direction), root]) {
    const visible = visibleBoxes(area);
    const start = extent(visible(from, boxOf(from)));
    const tileExtent = ({ element }: Candidate): Extent =>
      extent(visible(element, tileOf(element, from).getBoundingClientRect()));
    const isInSight = (one: Candidate): boolean =>
      (isUpright ||
        tileOf(one.element, from) !== one.element ||
        gapAcross(one, start) <= one.near - start.far) &&
      liesBeyond(start, tileExtent(one));
    const candidates = elements
      .filter((element) => area.contains(element))
      .map((element) =>
        candidate(element, extent(visible(element, boxOf(element))), start, detourOf(direction)),
      )
      .filter((one) => isShown(one) && liesBeyond(start, one));
    const found = choose(
      candidates.filter((one) => one.isAhead || isInSight(one)),
      lane,
    );
    // A tile is not leapt over because nothing in it stands in this row.
    const passed = candidates.filter((one) => {
      const tile = tileExtent(one);
      return (
        !isUpright && !one.isAhead && gapAcross(tile, start) < -1 && tile.far <= (found?.near ?? Infinity)
      );
    });
    const next = choose(passed, lane) ?? found;
    if (next) return next.element;
  }
  return undefined;
}
