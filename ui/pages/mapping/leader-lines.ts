import { clamp } from '#ui/core/utils/numbers.ts';
import { shapeOf, type KeyShape, type KeyShapes } from '#ui/widgets/pictures/key-shapes.ts';
import type { Point } from '#ui/widgets/pictures/outline.ts';
import type { Cell, MappingModel } from './mapping-models.ts';

// A line leads from each cell to its key on the controller's picture. All lengths are in units of the page's drawing.

const MIDDLE = 500;
/** How far from the middle the line of a cell in a column turns towards its key. */
const TURN_DISTANCE = 200;
/** The distance between the middle of a cell and a line that starts beside it. */
const GAP_BESIDE = 50;
/** The distance between the middle of a cell and a line that starts above or below it. */
const GAP_ABOVE = 30;
/** How far beside the middle of its own cell a line may start if it has to pass another cell. */
const PASSING_OFFSET = 14;
/** How far beside the middle of its key a line may end if that makes the line upright. */
const KEY_TOLERANCE = 9;
const CORNER_RADIUS = 8;

/** Rounds to tenths: [1, 2] and [3, 4.56] become "1 2 3 4.6". */
function pathText(...points: Point[]): string {
  const roundedValues = points.flat().map((value) => Math.round(value * 10) / 10);
  return roundedValues.join(' ');
}

function distanceBetween([x1, y1]: Point, [x2, y2]: Point): number {
  return Math.hypot(x2 - x1, y2 - y1);
}

function pointTowards(start: Point, target: Point, distance: number): Point {
  const share = distance / (distanceBetween(start, target) || 1);
  return [start[0] + (target[0] - start[0]) * share, start[1] + (target[1] - start[1]) * share];
}

/** Where the line of a cell in a column turns towards its key. */
function cornerOf({ x, y }: Cell): Point {
  return [MIDDLE + Math.sign(x - MIDDLE) * TURN_DISTANCE, y];
}

/** The line of a cell above or below the controller. To pass another cell, it starts beside its own cell's middle. */
function straightLine({ x, y }: Cell, end: Point, passesCell: boolean): string {
  const [endX, endY] = end;
  const offset = passesCell ? clamp(endX - x, -PASSING_OFFSET, PASSING_OFFSET) : 0;
  const startY = endY > y ? y + GAP_ABOVE : y - GAP_ABOVE;
  return `M${pathText([x + offset, startY], end)}`;
}

/** Two straight lines, joined by a round corner. */
function lineAroundCorner(start: Point, corner: Point, end: Point): string {
  const shorterLength = Math.min(distanceBetween(start, corner), distanceBetween(corner, end));
  const radius = Math.min(CORNER_RADIUS, shorterLength / 2);
  const curveStart = pointTowards(corner, start, radius);
  const curveEnd = pointTowards(corner, end, radius);
  return `M${pathText(start, curveStart)}Q${pathText(corner, curveEnd)}L${pathText(end)}`;
}

/**
 * The SVG path of the line from a cell to `end`, a point on the cell's key. `passesCell` tells that another cell lies
 * between the two.
 */
export function leaderLine(cell: Cell, end: Point, passesCell = false): string {
  const { x, y } = cell;
  const isBesideController = Math.abs(x - MIDDLE) > TURN_DISTANCE;
  if (!isBesideController) return straightLine(cell, end, passesCell);

  // The line first runs level towards the controller, and then turns towards the key.
  const directionToMiddle = Math.sign(MIDDLE - x);
  const start: Point = [x + directionToMiddle * GAP_BESIDE, y];
  const isKeyLevel = y === end[1];
  return isKeyLevel ? `M${pathText(start, end)}` : lineAroundCorner(start, cornerOf(cell), end);
}

function distanceToLine(point: Point, start: Point, end: Point): number {
  const [lineX, lineY] = [end[0] - start[0], end[1] - start[1]];
  const [pointX, pointY] = [point[0] - start[0], point[1] - start[1]];
  /** Where the line is nearest to the point: 0 at its start, 1 at its end. */
  const share = clamp((pointX * lineX + pointY * lineY) / (lineX * lineX + lineY * lineY), 0, 1);
  return distanceBetween(point, [start[0] + share * lineX, start[1] + share * lineY]);
}

/**
 * The angles at which a line can end on the edge of a round key, in radians. 0 is the direction from the key to the
 * line's corner.
 */
const anglesFromCorner = [0, 1, -1, 2, -2, 3, -3, 4, -4].map((step) => (step * Math.PI) / 8);

/**
 * Returns where the line of a cell ends on the edge of its round key: at the point with which the line stays farthest
 * from all letters that are printed on keys.
 */
function endOnEdge(cell: Cell, [keyX, keyY]: Point, radius: number, letterPoints: readonly Point[]): Point {
  const corner = cornerOf(cell);
  const directionOfCorner = Math.atan2(corner[1] - keyY, corner[0] - keyX);
  const possibleEnds = anglesFromCorner.map((angleFromCorner): Point => {
    const angle = directionOfCorner + angleFromCorner;
    return [keyX + radius * Math.cos(angle), keyY + radius * Math.sin(angle)];
  });
  const distancesToLetters = possibleEnds.map((end) => {
    const distances = letterPoints.map((point) => distanceToLine(point, corner, end));
    // Rounded, so that the first of several nearly equal ends is chosen.
    return Math.round(Math.min(...distances));
  });
  const bestIndex = distancesToLetters.indexOf(Math.max(...distancesToLetters));
  return possibleEnds[bestIndex]!;
}

/** Returns where a line ends: in the middle of its key, or a little beside it if that makes the line upright. */
function anchorOf(cell: Cell, shape: KeyShape, picture: MappingModel['picture']): Point {
  const anchorX = picture.x + shape.anchor[0] * picture.scale;
  const anchorY = picture.y + shape.anchor[1] * picture.scale;
  const canBeUpright = Math.abs(cell.x - anchorX) <= KEY_TOLERANCE;
  return [canBeUpright ? cell.x : anchorX, anchorY];
}

/**
 * Returns the lines from the cells to their keys in the controller's picture. A cell has no line if its key isn't in
 * the picture. `outline` is the key's outline, in the picture's own units.
 *
 * `offsetAt` returns how far to move a line. It gets the x of the line's end, and the y of its level part.
 */
export function linesToKeys(
  shapes: KeyShapes,
  cells: readonly Cell[],
  picture: MappingModel['picture'],
  offsetAt: (position: Point) => Point = () => [0, 0],
) {
  const keys = cells.flatMap((cell) => {
    const shape = shapeOf(shapes, cell.key);
    if (!shape) return [];
    // Only keys with a letter have a radius. Lines end at the edge of such a key, so that its letter stays visible.
    const letterRadius = shape.radius && shape.radius * picture.scale;
    return { cell, anchor: anchorOf(cell, shape, picture), letterRadius, outline: shape.path };
  });
  const letterPoints = keys.filter(({ letterRadius }) => letterRadius).map(({ anchor }) => anchor);
  /** Above the controller, cells can stand in two rows. Lines from the upper row pass the cells of the lower one. */
  const hasCellBelow = ({ x, y }: Cell): boolean =>
    cells.some((other) => other.side === 'up' && other.x === x && other.y > y);

  return keys.map(({ cell, anchor, letterRadius, outline }) => {
    const end = letterRadius ? endOnEdge(cell, anchor, letterRadius, letterPoints) : anchor;
    const [offsetX, offsetY] = offsetAt([end[0], cell.y]);
    const movedCell = { ...cell, x: cell.x + offsetX, y: cell.y + offsetY };
    const movedEnd: Point = [end[0] + offsetX, end[1] + offsetY];
    const line = leaderLine(movedCell, movedEnd, hasCellBelow(cell));
    return { key: cell.key, outline, end: movedEnd, line };
  });
}
