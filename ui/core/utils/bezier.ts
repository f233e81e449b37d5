import type { CurvePoint } from '#common/records/profile.ts';

export type CubicCurve = readonly [
  start: CurvePoint,
  control1: CurvePoint,
  control2: CurvePoint,
  end: CurvePoint,
];

const between = (from: number, to: number, share: number): number => (1 - share) * from + share * to;

/** Where a curve is at a share of its way, by halving the distances between its points over and over. */
function deCasteljau(points: readonly CurvePoint[], share: number): CurvePoint {
  const [first, ...others] = points as [CurvePoint, ...CurvePoint[]];
  if (!others.length) return first;
  const inner = others.map(({ x, y }, index) => ({
    x: between(points[index]!.x, x, share),
    y: between(points[index]!.y, y, share),
  }));
  return deCasteljau(inner, share);
}

/** The start, the end and what lies between so many parts of the curve. */
export function splitBezierToPoints(curve: CubicCurve, parts: number): CurvePoint[] {
  return Array.from({ length: parts + 1 }, (_, part) => deCasteljau(curve, part / parts));
}
