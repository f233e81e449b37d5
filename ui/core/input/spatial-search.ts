import type { Direction } from '../messages/buses.ts';
import { labelBox, outermostControl, targetBox, visiblePartWithin, type Box } from './boxes.ts';
import { getFocusableEls } from './focus.ts';
import { isVertical, scrollAreasAround } from './scroll-areas.ts';

/**
 * A box as seen from a move of the focus, which meets the near edge first. The sides lie across the move. So one
 * calculation serves all four directions.
 */
interface Extent {
  nearEdge: number;
  farEdge: number;
  sideStart: number;
  sideEnd: number;
}

const toExtent: Readonly<Record<Direction, (box: Box) => Extent>> = {
  down: ({ left, top, right, bottom }) => ({
    nearEdge: top,
    farEdge: bottom,
    sideStart: left,
    sideEnd: right,
  }),
  up: ({ left, top, right, bottom }) => ({
    nearEdge: -bottom,
    farEdge: -top,
    sideStart: left,
    sideEnd: right,
  }),
  right: ({ left, top, right, bottom }) => ({
    nearEdge: left,
    farEdge: right,
    sideStart: top,
    sideEnd: bottom,
  }),
  left: ({ left, top, right, bottom }) => ({
    nearEdge: -right,
    farEdge: -left,
    sideStart: top,
    sideEnd: bottom,
  }),
};

const isVisible = ({ nearEdge, farEdge, sideStart, sideEnd }: Extent): boolean =>
  farEdge > nearEdge && sideEnd > sideStart;

const middleOf = ({ nearEdge, farEdge }: Extent): number => (nearEdge + farEdge) / 2;

/** True if a box lies farther in the direction of the move than the start. The two may overlap by up to a half. */
const liesBeyond = (extent: Extent, start: Extent): boolean =>
  extent.nearEdge >= middleOf(start) && middleOf(extent) >= start.farEdge;

const forwardGap = ({ nearEdge }: Extent, start: Extent): number => Math.max(0, nearEdge - start.farEdge);

/** The distance between two boxes across the direction of the move. Negative if a straight move can hit both boxes. */
const sidewaysGap = (a: Extent, b: Extent): number =>
  Math.max(a.sideStart, b.sideStart) - Math.min(a.sideEnd, b.sideEnd);

/** True if a straight move from the start hits the box. Due to rounding, even neighbours can overlap by up to 1 px. */
const isStraightAhead = (extent: Extent, start: Extent): boolean => sidewaysGap(extent, start) < -1;

/** True if a move to the box would go more than 45° aside. */
const isFarAside = (extent: Extent, start: Extent): boolean =>
  sidewaysGap(extent, start) > forwardGap(extent, start);

/** The length of a move in px. Moves that aren't straight count as longer than they are. */
function moveLength(extent: Extent, start: Extent, direction: Direction): number {
  if (isStraightAhead(extent, start)) return forwardGap(extent, start);
  // So high for horizontal moves that they prefer any element in their row, however far away it is.
  const penalty = isVertical(direction) ? 150 : 100_000;
  const detour = penalty + sidewaysGap(extent, start);
  return forwardGap(extent, start) + detour;
}

/** An element that lies beyond the start of a move, and may become its target. */
interface Candidate extends Extent {
  element: HTMLElement;
  isStraightAhead: boolean;
  /** The focus may go to the element directly, straight or diagonally. */
  isReachable: boolean;
  /** The outermost control around the element, such as the tile around a button. Without one, the element itself. */
  tile: Extent;
  isTileStraightAhead: boolean;
  moveLength: number;
}

/** Returns the elements of an area that lie beyond the start of a move. */
function candidatesIn(
  area: Element,
  elements: HTMLElement[],
  direction: Direction,
  startElement: Element,
): Candidate[] {
  const isHorizontal = !isVertical(direction);
  const visiblePart = visiblePartWithin(area);
  /** The extent of a box, without what the scroll areas around the element hide. */
  const visibleExtent = (element: Element, box: Box): Extent =>
    toExtent[direction](visiblePart(element, box));
  // A horizontal move can go from a button in a row to the row itself. Then only the row's label counts.
  const boxOf = (element: Element): Box =>
    isHorizontal && element.contains(startElement) ? labelBox(element) : targetBox(element);
  const start = visibleExtent(startElement, boxOf(startElement));

  const toCandidate = (element: HTMLElement): Candidate => {
    const extent = visibleExtent(element, boxOf(element));
    const tileElement = outermostControl(element, startElement);
    const tile = visibleExtent(element, tileElement.getBoundingClientRect());

    // A horizontal move must not end in another row. Only a button in a tile may lie far above or below the start.
    const isInTile = tileElement !== element;
    const isInOtherRow = isHorizontal && !isInTile && isFarAside(extent, start);
    const isDiagonallyAhead = !isInOtherRow && liesBeyond(tile, start);
    return {
      element,
      ...extent,
      isStraightAhead: isStraightAhead(extent, start),
      isReachable: isStraightAhead(extent, start) || isDiagonallyAhead,
      tile,
      isTileStraightAhead: isStraightAhead(tile, start),
      moveLength: moveLength(extent, start, direction),
    };
  };
  return elements
    .filter((element) => area.contains(element))
    .map(toCandidate)
    .filter((candidate) => isVisible(candidate) && liesBeyond(candidate, start));
}

/**
 * Chooses from the first row that a vertical move meets, or from the first column for a horizontal one: the candidate
 * closest to the `lane`, the line on which the focus moves.
 */
function chooseNearest(candidates: readonly Candidate[], lane: number): Candidate | undefined {
  const [nearest, ...others] = candidates.toSorted((a, b) => a.moveLength - b.moveLength);
  if (!nearest) return undefined;
  // What only begins beyond the middle of the nearest candidate belongs to a later row or column.
  const isBesideNearest = (candidate: Candidate): boolean =>
    candidate.isStraightAhead === nearest.isStraightAhead && candidate.nearEdge < middleOf(nearest);
  const firstRow = [nearest, ...others.filter(isBesideNearest)];

  const distanceToLane = ({ sideStart, sideEnd }: Candidate): number =>
    Math.max(0, sideStart - lane, lane - sideEnd);
  // If several are on the lane, the nearest one wins, as sorting keeps the order of equals.
  return firstRow.toSorted((a, b) => distanceToLane(a) - distanceToLane(b))[0];
}

function chooseTarget(
  candidates: readonly Candidate[],
  direction: Direction,
  lane: number,
): Candidate | undefined {
  const reachable = candidates.filter(({ isReachable }) => isReachable);
  const nearest = chooseNearest(reachable, lane);
  if (isVertical(direction)) return nearest;

  // A horizontal move doesn't jump over a tile whose buttons all lie above or below the row of the start. It goes to
  // one of these buttons instead.
  const isTileBeforeNearest = ({ tile }: Candidate): boolean => !nearest || tile.farEdge <= nearest.nearEdge;
  const buttonsOfSkippedTiles = candidates.filter(
    (button) => button.isTileStraightAhead && !button.isStraightAhead && isTileBeforeNearest(button),
  );
  return chooseNearest(buttonsOfSkippedTiles, lane) ?? nearest;
}

/**
 * Returns the element that gets the focus when the player moves it. The focus keeps to a `lane`: the x of a column or
 * the y of a row, in px.
 */
export function findMoveTarget(
  direction: Direction,
  startElement: Element,
  lane: number,
  root: Element,
): HTMLElement | undefined {
  // The program's bars lie above and below the page (`main`), so only vertical moves can go from the page to a bar.
  const page = startElement.closest('main');
  const mayReach = (element: Element): boolean => isVertical(direction) || element.closest('main') === page;
  const elements = getFocusableEls(root).filter((element) => element !== startElement && mayReach(element));

  // Areas that can still scroll are searched first, so that the focus leaves such an area only at its end.
  for (const area of [...scrollAreasAround(startElement, direction), root]) {
    const candidates = candidatesIn(area, elements, direction, startElement);
    const target = chooseTarget(candidates, direction, lane);
    if (target) return target.element;
  }
  return undefined;
}
