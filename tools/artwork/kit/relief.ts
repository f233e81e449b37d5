import type { Point } from '../../../ui/widgets/pictures/outline.ts';

/** A surface as a function, which returns the height at a point, or `OUTSIDE` beyond the surface's edge. */
export type Relief = (x: number, y: number) => number;
/** The height where there is no surface. All that is calculated from it is NaN, too, so nothing is drawn there. */
export const OUTSIDE = NaN;

/** Returns 0 up to `from`, and 1 from `to` on. Between these bounds, the result rises smoothly with the value. */
export function smoothRise(from: number, to: number, value: number): number {
  const share = Math.min(Math.max((value - from) / (to - from), 0), 1);
  return share * share * (3 - 2 * share);
}

export const smoothFall = (from: number, to: number, value: number): number => smoothRise(to, from, value);

/** Returns a function that says how deep a point lies inside an outline. Outside, the depth is negative. */
export function depthInside(outline: readonly Point[]): (x: number, y: number) => number {
  const [xs, ys] = [Float64Array.from(outline, ([x]) => x), Float64Array.from(outline, ([, y]) => y)];
  return (x, y) => {
    // The integral of 1 / distance³ along the outline. For an endless straight line, it would be 2 / depth². All sides
    // count, not only the nearest one, so that there are no ridges where two are equally near.
    let integral = 0;
    let isInside = false;
    // The outline consists of segments from a to b, whose coordinates count from the given point.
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
      // From a point inside the outline, a horizontal ray to the left crosses an odd number of segments.
      const passesHeightOfPoint = ay > 0 !== by > 0;
      if (passesHeightOfPoint && ax - (ay * dx) / dy < 0) isInside = !isInside;
      ax = bx;
      ay = by;
      distanceToA = distanceToB;
    }
    return Math.sqrt(2 / integral) * (isInside ? 1 : -1);
  };
}

/** How far a surface goes on outside its outline, since pixels on the outline reach beyond it. */
const MARGIN = 4;

/** Returns a surface that is flat inside, and rounded along its outline. `edge` is the width of the rounding. */
export function cushion(
  outline: readonly Point[],
  { edge, height }: { edge: number; height: number },
): Relief {
  const depthAt = depthInside(outline);
  return (x, y) => {
    const depth = depthAt(x, y);
    if (depth < -MARGIN) return OUTSIDE;
    // 0 on the outline, and 1 where the flat inside begins.
    const progress = depth / edge;
    const isOnMargin = progress < 0;
    if (isOnMargin) return height * (2.4 * progress); // The surface falls steeply.
    // The surface rises steeply at the outline, and ends level.
    const shareOfHeight = (1 - (1 - Math.min(progress, 1)) ** 2.3) ** 0.62;
    return height * shareOfHeight;
  };
}

interface BumpSize {
  /** The distance at which a third of the height is left. */
  reach: readonly [horizontal: number, vertical: number];
  /** If it's negative, the bump is a dip. */
  height: number;
}

export const bump =
  ([middleX, middleY]: Point, { reach: [reachX, reachY], height }: BumpSize): Relief =>
  (x, y) =>
    height * Math.exp(-(((x - middleX) / reachX) ** 2) - ((y - middleY) / reachY) ** 2);

/** Adds up the heights of surfaces. The result ends where one of the surfaces ends. */
export const sumOfReliefs =
  (...reliefs: readonly Relief[]): Relief =>
  (x, y) =>
    reliefs.reduce((sum, relief) => sum + relief(x, y), 0);
