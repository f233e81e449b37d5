import { clamp } from '#ui/core/utils/numbers.ts';
import { shapeOf, type KeyShape, type KeyShapes } from '#ui/widgets/pictures/key-shapes.ts';
import type { Point } from '#ui/widgets/pictures/outline.ts';
import type { Cell, MappingModel } from './mapping-models.ts';

// All lengths are in units of the page's drawing.
/** The x of the page's middle. */
const MIDDLE = 500;
/** How far from the middle the line of a cell at the side turns towards its key. */
const TURN_DISTANCE = 200;
// From the middle of a cell to the start of its line, which lies beside the cell, or above or below it.
const GAP_BESIDE = 50;
const GAP_ABOVE = 30;
/** A line that passes another cell may start so far beside the middle of its own one. */
const PASSING_OFFSET = 14;
/** To be upright, a line may end so far beside the middle of its key. */
const KEY_TOLERANCE = 9;
const CORNER_RADIUS = 8;

/** Points as the text of an SVG path, rounded to tenths: [1, 2] and [3, 4.56] give "1 2 3 4.6". */
const pathText = (...points: Point[]): string =>
  points
    .flat()
    .map((value) => Math.round(value * 10) / 10)
    .join(' ');

/** Where the line of a cell at the side turns towards its key. */
const cornerOf = ({ x, y }: Cell): Point => [MIDDLE + Math.sign(x - MIDDLE) * TURN_DISTANCE, y];

/** The line of a cell above or below the controller. It starts at the edge of the cell that faces the key. */
function straightLine({ x, y }: Cell, end: Point, passesCell: boolean): string {
  const [endX, endY] = end;
  const offset = passesCell ? clamp(endX - x, -PASSING_OFFSET, PASSING_OFFSET) : 0;
  const startY = endY > y ? y + GAP_ABOVE : y - GAP_ABOVE;
  return `M${pathText([x + offset, startY], end)}`;
}

/** Returns the point that lies so far from a start on the way to a target. */
function pointTowards(start: Point, target: Point, distance: number): Point {
  const [dx, dy] = [target[0] - start[0], target[1] - start[1]];
  const share = distance / (Math.hypot(dx, dy) || 1);
  return [start[0] + dx * share, start[1] + dy * share];
}

/**
 * The line from a cell to the end at its key, as an SVG path. From a cell at the side, the line is level at first, and
 * then turns towards the key in a rounded corner.
 */
export function leaderLine(cell: Cell, end: Point, passesCell = false): string {
  const { x, y } = cell;
  const isAtSide = Math.abs(x - MIDDLE) >= TURN_DISTANCE + GAP_BESIDE;
  if (!isAtSide) return straightLine(cell, end, passesCell);
  const start: Point = [x - Math.sign(x - MIDDLE) * GAP_BESIDE, y];
  if (y === end[1]) return `M${pathText(start, end)}`;

  const corner = cornerOf(cell);
  const distanceTo = ([toX, toY]: Point): number => Math.hypot(toX - corner[0], toY - corner[1]);
  const radius = Math.min(CORNER_RADIUS, distanceTo(start) / 2, distanceTo(end) / 2);
  const curveStart = pointTowards(corner, start, radius);
  const curveEnd = pointTowards(corner, end, radius);
  return `M${pathText(start, curveStart)}Q${pathText(corner, curveEnd)}L${pathText(end)}`;
}

/** The shortest distance between a point and a line from start to end. */
function distanceToLine([x, y]: Point, [startX, startY]: Point, [endX, endY]: Point): number {
  const [dx, dy] = [endX - startX, endY - startY];
  // Where the line is nearest to the point: 0 at its start, 1 at its end.
  const share = clamp(((x - startX) * dx + (y - startY) * dy) / (dx * dx + dy * dy), 0, 1);
  return Math.hypot(startX + share * dx - x, startY + share * dy - y);
}

/** In radians: where a line can end on the edge of a round key, relative to the nearest point, which comes first. */
const edgeAngles = [0, 1, -1, 2, -2, 3, -3, 4, -4].map((step) => (step * Math.PI) / 8);

/** Finds the end of a line on the edge of a round key, so that it stays as far as possible from the keys' letters. */
function endOnEdge(cell: Cell, [x, y]: Point, radius: number, letters: readonly Point[]): Point {
  const corner = cornerOf(cell);
  const angleToCorner = Math.atan2(corner[1] - y, corner[0] - x);
  const ends = edgeAngles.map((angle): Point => [
    x + radius * Math.cos(angleToCorner + angle),
    y + radius * Math.sin(angleToCorner + angle),
  ]);
  const distanceToLetters = (end: Point): number =>
    Math.round(Math.min(...letters.map((letter) => distanceToLine(letter, corner, end))));
  return ends.reduce((best, end) => (distanceToLetters(end) > distanceToLetters(best) ? end : best));
}

/** Where the line of a cell ends at its key, before the key's size is considered. */
function anchorOf(cell: Cell, shape: KeyShape, picture: MappingModel['picture']): Point {
  const anchorX = picture.x + shape.anchor[0] * picture.scale;
  const anchorY = picture.y + shape.anchor[1] * picture.scale;
  const canBeUpright = Math.abs(cell.x - anchorX) <= KEY_TOLERANCE;
  return [canBeUpright ? cell.x : anchorX, anchorY];
}

/** A line from each cell to its key on the controller's picture, with the outline of the key there. */
export function linesToKeys(shapes: KeyShapes, cells: readonly Cell[], picture: MappingModel['picture']) {
  const keys = cells.flatMap((cell) => {
    const shape = shapeOf(shapes, cell.key);
    if (!shape) return [];
    const radius = (shape.radius ?? 0) * picture.scale;
    return { cell, anchor: anchorOf(cell, shape, picture), radius, outline: shape.path };
  });
  // Only keys with a letter have a radius. The letter lies at the anchor.
  const letters = keys.filter(({ radius }) => radius).map(({ anchor }) => anchor);
  return keys.map(({ cell, anchor, radius, outline }) => {
    const end = radius ? endOnEdge(cell, anchor, radius, letters) : anchor;
    const passesCell = cells.some(({ x, y, side }) => side === 'up' && x === cell.x && y > cell.y);
    return { key: cell.key, outline, end, line: leaderLine(cell, end, passesCell) };
  });
}
