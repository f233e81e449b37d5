import type { Point } from '../../../ui/widgets/pictures/outline.ts';

/** How high a surface is at a point of the plane; NaN where it ends. */
export type Relief = (x: number, y: number) => number;

/** From 0 to 1 between two bounds, without a bend. */
export function smoothStep(from: number, to: number, value: number): number {
  const t = Math.min(Math.max((value - from) / (to - from), 0), 1);
  return t * t * (3 - 2 * t);
}

/** Whether a closed line goes round a point. */
export function isInside(line: readonly Point[], x: number, y: number): boolean {
  let inside = false;
  let [ax, ay] = line.at(-1)!;
  for (const [bx, by] of line) {
    if (ay > y !== by > y && x < ax + ((bx - ax) * (y - ay)) / (by - ay)) inside = !inside;
    [ax, ay] = [bx, by];
  }
  return inside;
}

/**
 * How deep a point lies inside a closed line. Not only the nearest part of the line counts but its whole run, so that
 * there are no ridges where two sides are equally near.
 */
function depthIn(line: readonly Point[], x: number, y: number): number {
  let pull = 0;
  let [ax, ay] = line.at(-1)!;
  let fromStart = Math.sqrt((x - ax) ** 2 + (y - ay) ** 2);
  for (const [bx, by] of line) {
    const [dx, dy, toX, toY] = [bx - ax, by - ay, x - ax, y - ay];
    const fromEnd = Math.sqrt((x - bx) ** 2 + (y - by) ** 2);
    const square = dx * dx + dy * dy;
    if (square) {
      const along = toX * dx + toY * dy;
      const aside = (toX * dy - toY * dx) ** 2 / square;
      pull += ((square - along) / fromEnd + along / fromStart) / Math.sqrt(square) / Math.max(aside, 1e-3);
    }
    [ax, ay, fromStart] = [bx, by, fromEnd];
  }
  return Math.sqrt(2 / pull) * (isInside(line, x, y) ? 1 : -1);
}

/** Bends from its outline inwards, until it is flat. It goes on a little beyond, as its picture is coarser. */
export const cushion =
  (line: readonly Point[], edge: number, depth: number): Relief =>
  (x, y) => {
    const inside = depthIn(line, x, y);
    if (inside < -4) return NaN;
    const way = inside / edge;
    return depth * (way < 0 ? 2.4 * way : (1 - (1 - Math.min(way, 1)) ** 2.3) ** 0.62);
  };

/** A soft rise, or with a negative height a dip. */
export const swelling =
  (at: Point, size: Point, height: number): Relief =>
  (x, y) =>
    height * Math.exp(-(((x - at[0]) / size[0]) ** 2) - ((y - at[1]) / size[1]) ** 2);

export const together =
  (...reliefs: readonly Relief[]): Relief =>
  (x, y) =>
    reliefs.reduce((sum, relief) => sum + relief(x, y), 0);
