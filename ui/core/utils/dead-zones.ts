import type { CurvePoint } from '#common/records/profile.ts';
import { clamp } from './numbers.ts';

/** All numbers are in the steps that the profile stores, such as per mille, except for the curve's points. */
interface DeadzoneOptions {
  /** "Deadzone" is the travel, the x of the curve. "AntiDeadzone" is the output, the y of the curve. */
  field?: 'Deadzone' | 'AntiDeadzone';
  /** The smallest distance between begin and end. It doesn't apply to custom curves. */
  minGap?: number;
  /** The player has set the points of the curve, so the range must contain all of them. */
  isCustomCurve?: boolean;
  /** The points of the curve, in per cent. */
  curvePoints?: readonly CurvePoint[];
  /** The begin before the player's change. If it's missing or stays the same, the player has moved the end. */
  currentBegin?: number;
  /** The limits of the range. `rangeMax` stands for 100 per cent. */
  rangeMin?: number;
  rangeMax?: number;
}

type Range = readonly [begin: number, end: number];

/** Widens the range where needed, so that all points of the curve lie inside it, at least one step from its ends. */
function widenAroundPoints([begin, end]: Range, options: DeadzoneOptions): Range {
  const { field = 'Deadzone', curvePoints = [], rangeMax = 1000 } = options;
  // Curves rise, so these are the lowest and the highest point on both axes.
  const [lowestPoint, highestPoint] = [curvePoints[0], curvePoints.at(-1)];
  if (!lowestPoint || !highestPoint) return [begin, end];
  // The travel is the x of the curve, and the output its y.
  const axis = field === 'Deadzone' ? 'x' : 'y';
  const stepsPerPercent = rangeMax / 100;
  const lowestStep = stepsPerPercent * lowestPoint[axis];
  const highestStep = stepsPerPercent * highestPoint[axis];
  return [Math.min(begin, lowestStep - 1), Math.max(end, highestStep + 1)];
}

/** Keeps `minGap` between begin and end: the one that the player moves stops at this distance from the other. */
function keepGap([begin, end]: Range, options: DeadzoneOptions): Range {
  const { minGap = 100, rangeMin = 0, rangeMax = 1000, currentBegin: previousBegin = begin } = options;
  const limitedBegin = clamp(begin, rangeMin, rangeMax - minGap);
  const limitedEnd = clamp(end, rangeMin + minGap, rangeMax);
  const hasGap = limitedEnd - limitedBegin >= minGap;
  if (hasGap) return [limitedBegin, limitedEnd];
  const wasBeginMoved = begin !== previousBegin;
  return wasBeginMoved ? [limitedEnd - minGap, limitedEnd] : [limitedBegin, limitedBegin + minGap];
}

/**
 * Corrects a range after the player has moved its begin or end. They must stay apart from each other, or with a custom
 * curve, around its points. Returns the begin as `min` and the end as `max`.
 */
export function resolveDeadzoneRange(
  range: Range,
  options: DeadzoneOptions = {},
): { min: number; max: number } {
  const { isCustomCurve, rangeMin = 0, rangeMax = 1000 } = options;
  const [begin, end] = isCustomCurve ? widenAroundPoints(range, options) : keepGap(range, options);
  return { min: clamp(begin, rangeMin, rangeMax), max: clamp(end, rangeMin, rangeMax) };
}
