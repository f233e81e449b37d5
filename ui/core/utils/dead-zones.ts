import type { CurvePoint } from '#common/records/profile.ts';
import { clamp } from './numbers.ts';

interface DeadzoneOptions {
  field?: 'Deadzone' | 'AntiDeadzone';
  minGap?: number;
  /** The outer points of the curve lie between the two ends, in place of the gap. */
  isCustomCurve?: boolean;
  /** In per cent of the range. */
  curvePoints?: readonly CurvePoint[];
  /** The begin before the change; without it, the end is what was moved. */
  currentBegin?: number;
  rangeMin?: number;
  rangeMax?: number;
}

type Range = readonly [begin: number, end: number];

function aroundCurve([begin, end]: Range, options: DeadzoneOptions): Range {
  const { field = 'Deadzone', curvePoints = [], rangeMax = 1000 } = options;
  const [first, last] = [curvePoints[0], curvePoints.at(-1)];
  if (!first || !last) return [begin, end];
  const axis = field === 'Deadzone' ? 'x' : 'y';
  const percent = rangeMax / 100;
  return [Math.min(begin, percent * first[axis] - 1), Math.max(end, percent * last[axis] + 1)];
}

/** The end that was moved stops at the gap. */
function apart([begin, end]: Range, options: DeadzoneOptions): Range {
  const { minGap = 100, currentBegin = begin, rangeMin = 0, rangeMax = 1000 } = options;
  const low = clamp(begin, rangeMin, rangeMax - minGap);
  const high = clamp(end, rangeMin + minGap, rangeMax);
  if (high - low >= minGap) return [low, high];
  return begin === currentBegin ? [low, low + minGap] : [high - minGap, high];
}

/** Where the two ends of a dead zone come to stand when one of them is moved. */
export function resolveDeadzoneRange(
  range: Range,
  options: DeadzoneOptions = {},
): { min: number; max: number } {
  const { isCustomCurve, rangeMin = 0, rangeMax = 1000 } = options;
  const [min, max] = isCustomCurve ? aroundCurve(range, options) : apart(range, options);
  return { min: clamp(min, rangeMin, rangeMax), max: clamp(max, rangeMin, rangeMax) };
}
