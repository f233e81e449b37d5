import type { CurvePoint } from '#common/records/profile.ts';

export type CubicCurve = readonly [
  start: CurvePoint,
  control1: CurvePoint,
  control2: CurvePoint,
  end: CurvePoint,
];

const interpolate = (from: number, to: number, t: number): number => (1 - t) * from + t * to;

/**
 * The point of a Bézier curve at `t`, from 0 (start) to 1 (end): interpolates neighbouring points until one is left.
 */
function deCasteljau(points: readonly CurvePoint[], t: number): CurvePoint {
  const [first, ...others] = points as [CurvePoint, ...CurvePoint[]];
  if (!others.length) return first;
  const interpolated = others.map(({ x, y }, index) => ({
    x: interpolate(points[index]!.x, x, t),
    y: interpolate(points[index]!.y, y, t),
  }));
  return deCasteljau(interpolated, t);
}

/** The points that divide a curve into so many parts, its start and end included. */
export function splitBezierToPoints(curve: CubicCurve, parts: number): CurvePoint[] {
  return Array.from({ length: parts + 1 }, (_, index) => deCasteljau(curve, index / parts));
}
