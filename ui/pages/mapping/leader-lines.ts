import { clamp } from '#ui/core/utils/numbers.ts';
import { shapeOf, type KeyShapes } from '#ui/widgets/pictures/key-shapes.ts';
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

const pathText = (...points: Point[]): string =>
  points.map((point) => point.map((value) => Math.round(value * 10) / 10).join(' ')).join(' ');

/** Where the line of a cell at the side turns towards its key. */
const cornerOf = ({ x, y }: Cell): Point => [MIDDLE + Math.sign(x - MIDDLE) * TURN_DISTANCE, y];

function straightLine({ x, y }: Cell, end: Point, passesCell: boolean): string {
  const offset = passesCell ? clamp(end[0] - x, -PASSING_OFFSET, PASSING_OFFSET) : 0;
  const isAboveKey = end[1] > y;
  return `M${pathText([x + offset, isAboveKey ? y + GAP_ABOVE : y - GAP_ABOVE], end)}`;
}

/** The path of the line from a cell to its key. From a cell at the side, the line is level at first. */
export function leaderLine(cell: Cell, end: Point, passesCell = false): string {
  const { x, y } = cell;
  const isAtSide = Math.abs(x - MIDDLE) >= TURN_DISTANCE + GAP_BESIDE;
  if (!isAtSide) return straightLine(cell, end, passesCell);
  const start: Point = [x - Math.sign(x - MIDDLE) * GAP_BESIDE, y];
  if (y === end[1]) return `M${pathText(start, end)}`;
  const corner = cornerOf(cell);
  const distanceTo = ([toX, toY]: Point): number => Math.hypot(toX - corner[0], toY - corner[1]);
  const radius = Math.min(CORNER_RADIUS, distanceTo(start) / 2, distanceTo(end) / 2);
  /** The point where the rounded corner begins or ends. */
  const curveEndTowards = (point: Point): Point => {
    const share = radius / (distanceTo(point) || 1);
    return [corner[0] + (point[0] - corner[0]) * share, corner[1] + (point[1] - corner[1]) * share];
  };
  return `M${pathText(start, curveEndTowards(start))}Q${pathText(corner, curveEndTowards(end))}L${pathText(end)}`;
}

/** The shortest distance between a point and a straight line. */
function distanceToLine([x, y]: Point, [startX, startY]: Point, [endX, endY]: Point): number {
  const [dx, dy] = [endX - startX, endY - startY];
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

/** A line from each cell to its key on the controller's picture, with the outline of the key there. */
export function linesToKeys(
  shapes: KeyShapes,
  cells: readonly Cell[],
  { x, y, scale }: MappingModel['picture'],
) {
  const keys = cells.flatMap((cell) => {
    const shape = shapeOf(shapes, cell.key);
    if (!shape) return [];
    const anchorX = x + shape.anchor[0] * scale;
    const isUpright = Math.abs(cell.x - anchorX) <= KEY_TOLERANCE;
    const anchor: Point = [isUpright ? cell.x : anchorX, y + shape.anchor[1] * scale];
    return { cell, anchor, radius: (shape.radius ?? 0) * scale, outline: shape.path };
  });
  // Only keys with a letter have a radius. The letter lies at the anchor.
  const letters = keys.filter(({ radius }) => radius).map(({ anchor }) => anchor);
  return keys.map(({ cell, anchor, radius, outline }) => {
    const end = radius ? endOnEdge(cell, anchor, radius, letters) : anchor;
    const passesCell = cells.some(({ x, y, side }) => side === 'up' && x === cell.x && y > cell.y);
    return { key: cell.key, outline, end, line: leaderLine(cell, end, passesCell) };
  });
}
