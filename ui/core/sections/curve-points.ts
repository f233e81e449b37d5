import type { CurvePoint } from '#common/records/profile.ts';
import { splitBezierToPoints, type CubicCurve } from '../utils/bezier.ts';
import { clamp } from '../utils/numbers.ts';

/**
 * The type of a curve whose points the player sets. Of the others, 0 is straight, 1 bends one way, and 2 is S-shaped.
 */
export const CUSTOM = 3;

/**
 * The curve from `begin` to `end` that a type and a curvature (0 to 100) stand for. All coordinates in this file go
 * from 0 to 100.
 */
export function curveBetween(
  begin: CurvePoint,
  end: CurvePoint,
  type: number,
  curvature: number,
): CubicCurve {
  if (type !== 1 && type !== 2) return [begin, begin, end, end];
  const half = { x: (end.x - begin.x) / 2, y: (end.y - begin.y) / 2 };
  const bend = curvature / 100;
  // The control points lie on the same side of the straight line for type 1, and on opposite sides for type 2.
  const [beginBendX, beginBendY] = type === 1 ? [bend, 1 - bend] : [1 - bend, bend];
  const beginControl = { x: begin.x + half.x * beginBendX, y: begin.y + half.y * beginBendY };
  const endControl = { x: end.x - half.x * (1 - bend), y: end.y - half.y * bend };
  return [begin, beginControl, endControl, end];
}

/** The points that the controller stores for a curve: `count` of them, spread between its two ends. */
export function midPointsOf(curve: CubicCurve, count: number): CurvePoint[] {
  const pointsWithEnds = splitBezierToPoints(curve, count + 1);
  const midPoints = pointsWithEnds.slice(1, -1);
  return midPoints.map(({ x, y }) => ({ x: Math.round(x), y: Math.round(y) }));
}

/**
 * Limits the new x or y of a curve's point, so that it keeps a gap to both neighbours and the curve always rises.
 * Returns the old value if there is no room between them.
 */
export function clampBetweenNeighbours(
  points: readonly CurvePoint[],
  index: number,
  axis: keyof CurvePoint,
  value: number,
  gap = 1,
): number {
  const [previous, next] = [points[index - 1], points[index + 1]];
  const min = previous ? Math.max(0, previous[axis] + gap) : 0;
  const max = next ? Math.min(100, next[axis] - gap) : 100;
  return min > max ? points[index]![axis] : clamp(value, min, max);
}
