import type { CurvePoint } from '#common/records/profile.ts';

export type CubicCurve = readonly [
  start: CurvePoint,
  control1: CurvePoint,
  control2: CurvePoint,
  end: CurvePoint,
];

const interpolate = (from: number, to: number, t: number): number => (1 - t) * from + t * to;

/**
 * The point of a Bézier curve at `t`, from 0 to 1. Each pair of neighbouring points is replaced by a point between
 * them, until one is left.
 */
function deCasteljau(points: readonly CurvePoint[], t: number): CurvePoint {
  if (points.length === 1) return points[0]!;
  const pointsBetween = points.slice(1).map((next, index) => {
    const previous = points[index]!;
    return { x: interpolate(previous.x, next.x, t), y: interpolate(previous.y, next.y, t) };
  });
  return deCasteljau(pointsBetween, t);
}

/** Returns the points that divide a curve into parts, including its start and its end. */
export function splitBezierToPoints(curve: CubicCurve, parts: number): CurvePoint[] {
  return Array.from({ length: parts + 1 }, (_, index) => deCasteljau(curve, index / parts));
}
