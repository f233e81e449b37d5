import { clamp } from '#ui/core/utils/numbers.ts';
import { shapeOf, type KeyShapes } from '#ui/widgets/pictures/key-shapes.ts';
import type { Point } from '#ui/widgets/pictures/outline.ts';
import type { Cell, MappingModel } from './mapping-models.ts';

/** The middle of the page, and how far from it a line turns towards its key. */
const MIDDLE = 500;
const TURN = 200;
/** From the middle of a cell to its line. */
const BESIDE = 50;
const BELOW = 30;
/** So far beside the middle of its cell a line begins that passes another one. */
const PAST = 14;
/** So far beside the middle of its cell, and of its key on the back, a line may be, to be upright. */
const ASIDE = 4;
const ASIDE_ON_KEY = 12;
const RADIUS = 8;

const text = (...points: Point[]): string =>
  points.map((point) => point.map((value) => Math.round(value * 10) / 10).join(' ')).join(' ');

const turnOf = ({ x, y }: Cell): Point => [MIDDLE + Math.sign(x - MIDDLE) * TURN, y];

/** From a cell to its key. From the sides it first runs level. */
export function leaderLine(cell: Cell, to: Point, passesCell = false): string {
  const { x, y } = cell;
  if (Math.abs(x - MIDDLE) < TURN + BESIDE) {
    const way = to[0] - x;
    const aside = passesCell ? clamp(way, -PAST, PAST) : Math.abs(way) <= ASIDE ? way : 0;
    return `M${text([x + aside, y + (to[1] > y ? BELOW : -BELOW)], to)}`;
  }
  const from: Point = [x - Math.sign(x - MIDDLE) * BESIDE, y];
  if (y === to[1]) return `M${text(from, to)}`;
  const corner = turnOf(cell);
  const distanceTo = ([toX, toY]: Point): number => Math.hypot(toX - corner[0], toY - corner[1]);
  const radius = Math.min(RADIUS, distanceTo(from) / 2, distanceTo(to) / 2);
  const towards = (point: Point): Point => {
    const share = radius / (distanceTo(point) || 1);
    return [corner[0] + (point[0] - corner[0]) * share, corner[1] + (point[1] - corner[1]) * share];
  };
  return `M${text(from, towards(from))}Q${text(corner, towards(to))}L${text(to)}`;
}

/** How near a straight line comes to a point. */
function distance([x, y]: Point, [fromX, fromY]: Point, [toX, toY]: Point): number {
  const [dx, dy] = [toX - fromX, toY - fromY];
  const share = clamp(((x - fromX) * dx + (y - fromY) * dy) / (dx * dx + dy * dy), 0, 1);
  return Math.hypot(fromX + share * dx - x, fromY + share * dy - y);
}

/** Places on a key's edge, the nearest to its cell first. */
const steps = [0, 1, -1, 2, -2, 3, -3, 4, -4].map((step) => (step * Math.PI) / 8);

/** Where a line reaches the edge of a round key, as far as can be from the letters on all of them. */
function endOnEdge(cell: Cell, [x, y]: Point, radius: number, letters: readonly Point[]): Point {
  const from = turnOf(cell);
  const towards = Math.atan2(from[1] - y, from[0] - x);
  const ends = steps.map((step): Point => [
    x + radius * Math.cos(towards + step),
    y + radius * Math.sin(towards + step),
  ]);
  const room = (end: Point): number => Math.round(Math.min(...letters.map((at) => distance(at, from, end))));
  return ends.reduce((best, end) => (room(end) > room(best) ? end : best));
}

/** A line from each cell to its key on the picture, with the key's outline there. */
export function linesTo(shapes: KeyShapes, cells: readonly Cell[], { x, y, scale }: MappingModel['picture']) {
  const keys = cells.flatMap((cell) => {
    const shape = shapeOf(shapes, cell.key);
    if (!shape) return [];
    const middle = x + shape.anchor[0] * scale;
    const way = cell.x - middle;
    const isUpright = cell.side === 'under' && Math.abs(way) <= ASIDE + ASIDE_ON_KEY;
    const aside = isUpright ? clamp(way, -ASIDE_ON_KEY, ASIDE_ON_KEY) : 0;
    const at: Point = [middle + aside, y + shape.anchor[1] * scale];
    return { cell, at, radius: (shape.radius ?? 0) * scale, outline: shape.path };
  });
  const letters = keys.filter(({ radius }) => radius).map(({ at }) => at);
  return keys.map(({ cell, at, radius, outline }) => {
    const end = radius ? endOnEdge(cell, at, radius, letters) : at;
    const passesCell = cells.some(({ x, y, side }) => side === 'up' && x === cell.x && y > cell.y);
    return { key: cell.key, outline, end, line: leaderLine(cell, end, passesCell) };
  });
}
