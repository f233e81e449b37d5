import { clamp } from '#ui/core/utils/numbers.ts';

export type Handle = 'begin' | 'end';

/** Where the handles stand. A slider for one value has only the end; its begin is -Infinity. */
export type Range = Readonly<Record<Handle, number>>;

/** What a handle can take: numbers, or the places in a list. */
export interface Scale {
  /** What the two ends of the track stand for. */
  min: number;
  max: number;
  step: number;
  /** The part of it that can be reached. */
  lowest: number;
  highest: number;
}

/** From 0 at the left end of the track to 1. */
export const shareOf = ({ min, max }: Scale, value: number): number =>
  max > min ? clamp((value - min) / (max - min), 0, 1) : 0;

const valueAt = ({ min, max }: Scale, share: number): number => min + share * (max - min);

const align = ({ min, step }: Scale, value: number): number => min + Math.round((value - min) / step) * step;

/** A handle stops one step before the other. */
export function moveHandle(scale: Scale, range: Range, handle: Handle, value: number): Range {
  const { step, lowest, highest } = scale;
  const limits = { begin: [-Infinity, range.end - step], end: [range.begin + step, Infinity] } as const;
  const moved = { ...range, [handle]: clamp(value, ...limits[handle]) };
  return { begin: clamp(moved.begin, lowest, highest), end: clamp(moved.end, lowest, highest) };
}

export const dragHandle = (scale: Scale, range: Range, handle: Handle, share: number): Range =>
  moveHandle(scale, range, handle, align(scale, valueAt(scale, share)));

/** A press on the track takes the nearer handle, and right between the two the one named last. */
export function handleAt(scale: Scale, { begin, end }: Range, share: number, tie: Handle): Handle {
  const value = valueAt(scale, share);
  const [toBegin, toEnd] = [value - begin, end - value];
  if (toBegin === toEnd) return tie;
  return toBegin < toEnd ? 'begin' : 'end';
}

/** From this distance on, in px, a drag is at its slowest. */
export const SLOW_DISTANCE = 50;
const FREE_DISTANCE = 20;
/** A hand can stop the pointer on so many px. */
const SUREST_STEP = 6;

/** How far a handle follows the pointer: the less, the farther that is above or below the track. */
export function dragRatio({ min, max, step }: Scale, width: number, distance: number): number {
  const stepWidth = (width / (max - min)) * step;
  const slowest = clamp(stepWidth / SUREST_STEP, 0.03, 1);
  const slowness = clamp((distance - FREE_DISTANCE) / (SLOW_DISTANCE - FREE_DISTANCE), 0, 1);
  return 1 - (1 - slowest) * slowness;
}

/** On the scale that the user sees, with as many decimals as a step needs. */
export function formatValue(
  { min, max, step }: Scale,
  value: number,
  shownMin = min,
  shownMax = max,
): string {
  // Multiplied first, so that a half stays a half.
  const shown = (steps: number): number => (steps * (shownMax - shownMin)) / (max - min);
  const decimals = Math.max(0, Math.ceil(-Math.log10(shown(step))));
  return (shownMin + shown(value - min)).toFixed(decimals);
}
