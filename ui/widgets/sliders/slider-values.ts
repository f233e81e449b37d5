import { clamp } from '#ui/core/utils/numbers.ts';

export type Handle = 'begin' | 'end';

/** The positions of the handles. A slider for one value only has `end`: its `begin` is -Infinity. */
export type Range = Readonly<Record<Handle, number>>;

/** The positions that the handles can have: numbers, or the indexes of a list of values. */
export interface Scale {
  /** The positions at the two ends of the track. */
  min: number;
  max: number;
  step: number;
  /** The positions between which the handles can move. */
  lowest: number;
  highest: number;
}

/** Where a position lies on the track: 0 is the left end, 1 the right one. */
export const shareOf = ({ min, max }: Scale, position: number): number =>
  max > min ? clamp((position - min) / (max - min), 0, 1) : 0;

const positionAt = ({ min, max }: Scale, share: number): number => min + share * (max - min);

const alignToStep = ({ min, step }: Scale, position: number): number =>
  min + Math.round((position - min) / step) * step;

/** Moves a handle to a position, or as near as it can get: the handles stay at least one step apart. */
export function moveHandle(scale: Scale, range: Range, handle: Handle, position: number): Range {
  const { step, lowest, highest } = scale;
  const limits = { begin: [-Infinity, range.end - step], end: [range.begin + step, Infinity] } as const;
  const moved = { ...range, [handle]: clamp(position, ...limits[handle]) };
  return { begin: clamp(moved.begin, lowest, highest), end: clamp(moved.end, lowest, highest) };
}

/** Moves a handle to the step that is nearest to a share of the track. */
export const dragHandle = (scale: Scale, range: Range, handle: Handle, share: number): Range =>
  moveHandle(scale, range, handle, alignToStep(scale, positionAt(scale, share)));

/** The handle that a press on the track moves: the nearer one, or `tie` if both are equally near. */
export function handleAt(scale: Scale, { begin, end }: Range, share: number, tie: Handle): Handle {
  const position = positionAt(scale, share);
  const [toBegin, toEnd] = [position - begin, end - position];
  if (toBegin === toEnd) return tie;
  return toBegin < toEnd ? 'begin' : 'end';
}

/** With the pointer this far above or below the track, in px, a dragged handle moves at its slowest. */
export const SLOW_DISTANCE = 50;
/** Up to this distance, in px, a dragged handle moves as fast as the pointer. */
const FULL_SPEED_DISTANCE = 20;
/** Players can hit a step that is at least this wide, in px, without slowing down. */
const EASY_STEP_WIDTH = 6;

/**
 * How far a dragged handle moves for each px of the pointer: the less, the farther the pointer is above or below the
 * track.
 */
export function dragRatio({ min, max, step }: Scale, trackWidth: number, distance: number): number {
  const stepWidth = (trackWidth / (max - min)) * step;
  const slowestRatio = clamp(stepWidth / EASY_STEP_WIDTH, 0.03, 1);
  const slowness = clamp((distance - FULL_SPEED_DISTANCE) / (SLOW_DISTANCE - FULL_SPEED_DISTANCE), 0, 1);
  return 1 - (1 - slowestRatio) * slowness;
}

/** The text of a position on the scale that the player sees, with as many decimals as a step needs. */
export function formatValue(
  { min, max, step }: Scale,
  position: number,
  shownMin = min,
  shownMax = max,
): string {
  // Multiplies before it divides: a rounding error could otherwise push a value of exactly .5 below .5.
  const toShownScale = (distance: number): number => (distance * (shownMax - shownMin)) / (max - min);
  const decimals = Math.max(0, Math.ceil(-Math.log10(toShownScale(step))));
  return (shownMin + toShownScale(position - min)).toFixed(decimals);
}
