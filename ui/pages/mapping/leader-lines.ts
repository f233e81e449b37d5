import type { Point } from '#ui/widgets/pictures/outline.ts';
import type { Cell } from './mapping-models.ts';

/** The middle of the page, and how far from it a line turns towards its key. */
const MIDDLE = 500;
const TURN = 180;
/** From the middle of a cell to its line. */
const BESIDE = 50;
const BELOW = 30;
const RADIUS = 8;

const text = (...points: Point[]): string =>
  points.map((point) => point.map((value) => Math.round(value * 10) / 10).join(' ')).join(' ');

/** From a cell to its key. From the sides it first runs level. */
export function leaderLine({ x, y }: Cell, to: Point): string {
  const side = Math.sign(x - MIDDLE);
  if (Math.abs(x - MIDDLE) < TURN + BESIDE) return `M${text([x, y + (to[1] > y ? BELOW : -BELOW)], to)}`;
  const from: Point = [x - side * BESIDE, y];
  if (y === to[1]) return `M${text(from, to)}`;
  const corner: Point = [MIDDLE + side * TURN, y];
  const distanceTo = ([toX, toY]: Point): number => Math.hypot(toX - corner[0], toY - corner[1]);
  const radius = Math.min(RADIUS, distanceTo(from) / 2, distanceTo(to) / 2);
  const towards = (point: Point): Point => {
    const share = radius / (distanceTo(point) || 1);
    return [corner[0] + (point[0] - corner[0]) * share, corner[1] + (point[1] - corner[1]) * share];
  };
  return `M${text(from, towards(from))}Q${text(corner, towards(to))}L${text(to)}`;
}
