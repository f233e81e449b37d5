import type { CurvePoint } from '#common/records/profile.ts';
import { splitBezierToPoints, type CubicCurve } from '../utils/bezier.ts';
import { clamp } from '../utils/numbers.ts';

// The numbers that profiles store for the types of curves.
export const STRAIGHT_LINE = 0;
const BENT_CURVE = 1;
const S_CURVE = 2;
/** The player sets the points of a custom curve. Those of all other types are calculated. */
export const CUSTOM_CURVE = 3;

/**
 * Returns a curve between two points, in per cent. `curvature` goes from 0 (the curve ends flat) to 100 (it ends
 * steep). At 50, the curve is a straight line.
 */
export function curveBetween(
  begin: CurvePoint,
  end: CurvePoint,
  type: number,
  curvature: number,
): CubicCurve {
  const isStraight = type !== BENT_CURVE && type !== S_CURVE;
  if (isStraight) return [begin, begin, end, end];
  const halfWidth = (end.x - begin.x) / 2;
  const halfHeight = (end.y - begin.y) / 2;
  const steepness = curvature / 100;
  const flatness = 1 - steepness;
  // The way from each end to its control point. An S-curve begins as steep as it ends. A bent curve begins flat if it
  // ends steep, and the other way round.
  const endOffset = { x: halfWidth * flatness, y: halfHeight * steepness };
  const beginOffset = type === S_CURVE ? endOffset : { x: halfWidth * steepness, y: halfHeight * flatness };
  const beginControl = { x: begin.x + beginOffset.x, y: begin.y + beginOffset.y };
  const endControl = { x: end.x - endOffset.x, y: end.y - endOffset.y };
  return [begin, beginControl, endControl, end];
}

/** The points that a controller stores for a curve: without the two ends, and in whole numbers. */
export function midPointsOf(curve: CubicCurve, count: number): CurvePoint[] {
  const pointsWithEnds = splitBezierToPoints(curve, count + 1);
  const midPoints = pointsWithEnds.slice(1, -1);
  return midPoints.map(({ x, y }) => ({ x: Math.round(x), y: Math.round(y) }));
}

/**
 * Limits the new x or y of a point that the player moves. The point stays `gap` away from its neighbours, so that the
 * curve always rises, and doesn't move if there is no room between them. All numbers are in per cent.
 */
export function clampBetweenNeighbours(
  points: readonly CurvePoint[],
  index: number,
  axis: keyof CurvePoint,
  newValue: number,
  gap = 1,
): number {
  const [previous, next] = [points[index - 1], points[index + 1]];
  const min = previous ? Math.max(0, previous[axis] + gap) : 0;
  const max = next ? Math.min(100, next[axis] - gap) : 100;
  const hasNoRoom = min > max;
  return hasNoRoom ? points[index]![axis] : clamp(newValue, min, max);
}
