import type { Point } from '../../../ui/widgets/pictures/outline.ts';

/** How high a surface is at a point of the plane; NaN where it ends. */
export type Relief = (x: number, y: number) => number;

/** From 0 to 1 between two bounds, without a bend. */
export function smoothStep(from: number, to: number, value: number): number {
  const t = Math.min(Math.max((value - from) / (to - from), 0), 1);
  return t * t * (3 - 2 * t);
}

/**
 * How deep points lie inside a closed line. Not only the nearest part of the line counts but its whole run, so that
 * there are no ridges where two sides are equally near.
 */
export function depthInside(line: readonly Point[]): Relief {
  const [xs, ys] = [Float64Array.from(line, ([x]) => x), Float64Array.from(line, ([, y]) => y)];
  return (x, y) => {
    let pull = 0;
    let isInside = false;
    let [ax, ay] = [xs[xs.length - 1]! - x, ys[ys.length - 1]! - y];
    let fromStart = Math.sqrt(ax * ax + ay * ay);
    for (let index = 0; index < xs.length; index++) {
      const bx = xs[index]! - x;
      const by = ys[index]! - y;
      const fromEnd = Math.sqrt(bx * bx + by * by);
      const dx = bx - ax;
      const dy = by - ay;
      const square = dx * dx + dy * dy;
      if (square) {
        const along = -(ax * dx + ay * dy);
        const aside = (ay * dx - ax * dy) ** 2;
        pull +=
          (((square - along) / fromEnd + along / fromStart) * Math.sqrt(square)) / Math.max(aside, 1e-3);
      }
      if (ay > 0 !== by > 0 && ax * dy < ay * dx === dy > 0) isInside = !isInside;
      ax = bx;
      ay = by;
      fromStart = fromEnd;
    }
    return Math.sqrt(2 / pull) * (isInside ? 1 : -1);
  };
}

/** Bends from its outline inwards, until it is flat. It goes on a little beyond, as its picture is coarser. */
export function cushion(line: readonly Point[], edge: number, depth: number): Relief {
  const depthAt = depthInside(line);
  return (x, y) => {
    const inside = depthAt(x, y);
    if (inside < -4) return NaN;
    const way = inside / edge;
    return depth * (way < 0 ? 2.4 * way : (1 - (1 - Math.min(way, 1)) ** 2.3) ** 0.62);
  };
}

/** A soft rise, or with a negative height a dip. */
export const swelling =
  (at: Point, size: Point, height: number): Relief =>
  (x, y) =>
    height * Math.exp(-(((x - at[0]) / size[0]) ** 2) - ((y - at[1]) / size[1]) ** 2);

export const together =
  (...reliefs: readonly Relief[]): Relief =>
  (x, y) =>
    reliefs.reduce((sum, relief) => sum + relief(x, y), 0);
