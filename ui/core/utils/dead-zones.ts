import type { CurvePoint } from '#common/records/profile.ts';
import { clamp } from './numbers.ts';

interface DeadzoneOptions {
  field?: 'Deadzone' | 'AntiDeadzone';
  /** The smallest distance between begin and end. Custom curves don't use it. */
  minGap?: number;
  /** The range must contain the outer points of the curve. */
  isCustomCurve?: boolean;
  /** In per cent of `rangeMax`. */
  curvePoints?: readonly CurvePoint[];
  /** The begin before the change, which shows whether begin or end was moved. By default, the end was. */
  currentBegin?: number;
  rangeMin?: number;
  rangeMax?: number;
}

type Range = readonly [begin: number, end: number];

function widenToCurve([begin, end]: Range, options: DeadzoneOptions): Range {
  const { field = 'Deadzone', curvePoints = [], rangeMax = 1000 } = options;
  const [first, last] = [curvePoints[0], curvePoints.at(-1)];
  if (!first || !last) return [begin, end];
  const axis = field === 'Deadzone' ? 'x' : 'y';
  const unitsPerPercent = rangeMax / 100;
  return [
    Math.min(begin, unitsPerPercent * first[axis] - 1),
    Math.max(end, unitsPerPercent * last[axis] + 1),
  ];
}

/** If begin and end come too close, the one that was moved stops at the smallest gap. */
function keepGap([begin, end]: Range, options: DeadzoneOptions): Range {
  const { minGap = 100, currentBegin = begin, rangeMin = 0, rangeMax = 1000 } = options;
  const low = clamp(begin, rangeMin, rangeMax - minGap);
  const high = clamp(end, rangeMin + minGap, rangeMax);
  if (high - low >= minGap) return [low, high];
  const wasEndMoved = begin === currentBegin;
  return wasEndMoved ? [low, low + minGap] : [high - minGap, high];
}

/** Corrects the range of a dead zone after its begin or end was moved. */
export function resolveDeadzoneRange(
  range: Range,
  options: DeadzoneOptions = {},
): { min: number; max: number } {
  const { isCustomCurve, rangeMin = 0, rangeMax = 1000 } = options;
  const [min, max] = isCustomCurve ? widenToCurve(range, options) : keepGap(range, options);
  return { min: clamp(min, rangeMin, rangeMax), max: clamp(max, rangeMin, rangeMax) };
}
