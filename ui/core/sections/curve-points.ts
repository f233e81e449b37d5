import type { CurvePoint } from '#common/records/profile.ts';
import { splitBezierToPoints, type CubicCurve } from '../utils/bezier.ts';
import { clamp } from '../utils/numbers.ts';

/** The kind of curve whose points the user sets. The others are 0 straight, 1 bent one way, 2 S-shaped. */
export const CUSTOM = 3;

/** Everything here lies on a plane of 100 by 100. */
export function curveBetween(
  begin: CurvePoint,
  end: CurvePoint,
  type: number,
  curvature: number,
): CubicCurve {
  if (type !== 1 && type !== 2) return [begin, begin, end, end];
  const half = { x: (end.x - begin.x) / 2, y: (end.y - begin.y) / 2 };
  const bend = curvature / 100;
  const [right, up] = type === 1 ? [bend, 1 - bend] : [1 - bend, bend];
  return [
    begin,
    { x: begin.x + half.x * right, y: begin.y + half.y * up },
    { x: end.x - half.x * (1 - bend), y: end.y - half.y * bend },
    end,
  ];
}

/** What the controller stores of a curve. */
export const midPointsOf = (curve: CubicCurve, count: number): CurvePoint[] =>
  splitBezierToPoints(curve, count + 1)
    .slice(1, -1)
    .map(({ x, y }) => ({ x: Math.round(x), y: Math.round(y) }));

/** Keeps a point apart from its neighbours, so that the curve always rises. Without room it stays where it is. */
export function fitBetween(
  points: readonly CurvePoint[],
  index: number,
  axis: keyof CurvePoint,
  value: number,
  gap = 1,
): number {
  const [before, after] = [points[index - 1], points[index + 1]];
  const low = before ? Math.max(0, before[axis] + gap) : 0;
  const high = after ? Math.min(100, after[axis] - gap) : 100;
  return low > high ? points[index]![axis] : clamp(value, low, high);
}
