import type { Point } from '../../../ui/widgets/pictures/outline.ts';

/** Returns the height of a surface at a point, or NaN outside the surface. */
export type Relief = (x: number, y: number) => number;

/** Rises smoothly from 0 to 1 while the value goes from one bound to the other. */
export function smoothStep(from: number, to: number, value: number): number {
  const t = Math.min(Math.max((value - from) / (to - from), 0), 1);
  return t * t * (3 - 2 * t);
}

/**
 * Returns a function that says how deep a point lies inside a closed line. Outside, it is negative. The whole line
 * counts, not only its nearest part, so that there are no ridges where two sides are equally near.
 */
export function depthInside(line: readonly Point[]): Relief {
  const [xs, ys] = [Float64Array.from(line, ([x]) => x), Float64Array.from(line, ([, y]) => y)];
  return (x, y) => {
    // The integral of 1 / distance³ along the whole line. For an endless straight line, it would be 2 / depth².
    let integral = 0;
    let isInside = false;
    // The line consists of segments from a to b. Both points are relative to the given one.
    let [ax, ay] = [xs[xs.length - 1]! - x, ys[ys.length - 1]! - y];
    let distanceToA = Math.sqrt(ax * ax + ay * ay);
    for (let index = 0; index < xs.length; index++) {
      const bx = xs[index]! - x;
      const by = ys[index]! - y;
      const distanceToB = Math.sqrt(bx * bx + by * by);
      const dx = bx - ax;
      const dy = by - ay;
      const lengthSquared = dx * dx + dy * dy;
      if (lengthSquared) {
        const projection = -(ax * dx + ay * dy);
        const crossProductSquared = (ay * dx - ax * dy) ** 2;
        integral +=
          (((lengthSquared - projection) / distanceToB + projection / distanceToA) *
            Math.sqrt(lengthSquared)) /
          Math.max(crossProductSquared, 1e-3);
      }
      // Inside a closed line, a horizontal ray from the point crosses an odd number of segments.
      const crossesRay = ay > 0 !== by > 0 && ax * dy < ay * dx === dy > 0;
      if (crossesRay) isInside = !isInside;
      ax = bx;
      ay = by;
      distanceToA = distanceToB;
    }
    return Math.sqrt(2 / integral) * (isInside ? 1 : -1);
  };
}

/**
 * A surface that rises from its outline over the width of `edge`, and is flat inside. It continues a little outside the
 * outline, since the picture of its light has larger pixels.
 */
export function cushion(line: readonly Point[], edge: number, height: number): Relief {
  const depthAt = depthInside(line);
  return (x, y) => {
    const depthInLine = depthAt(x, y);
    if (depthInLine < -4) return NaN;
    const share = depthInLine / edge;
    return height * (share < 0 ? 2.4 * share : (1 - (1 - Math.min(share, 1)) ** 2.3) ** 0.62);
  };
}

/** A smooth bump, or a dip if the height is negative. */
export const bump =
  (at: Point, size: Point, height: number): Relief =>
  (x, y) =>
    height * Math.exp(-(((x - at[0]) / size[0]) ** 2) - ((y - at[1]) / size[1]) ** 2);

/** Adds the heights of several surfaces. */
export const sumOfReliefs =
  (...reliefs: readonly Relief[]): Relief =>
  (x, y) =>
    reliefs.reduce((sum, relief) => sum + relief(x, y), 0);
