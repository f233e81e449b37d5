import { clamp } from '#ui/core/utils/numbers.ts';

export type Handle = 'begin' | 'end';

/** The values of both handles. A slider for one value only has the handle `end`, and its `begin` is -Infinity. */
export type Range = Readonly<Record<Handle, number>>;

/** The values that the handles can have. If the slider has a list of values, these are the indexes in that list. */
export interface Scale {
  /** The values at the two ends of the track. */
  min: number;
  max: number;
  step: number;
  /** The lowest and the highest value that the player can choose. */
  lowestAllowed: number;
  highestAllowed: number;
}

/** A value's place on the track, which is called a share: from 0 at the left end to 1 at the right end. */
export const shareOf = ({ min, max }: Scale, value: number): number =>
  max > min ? clamp((value - min) / (max - min), 0, 1) : 0;

/** The value at a share of the track, which can lie between two steps. */
const valueAt = ({ min, max }: Scale, share: number): number => min + share * (max - min);

/** The nearest value that is a whole number of steps from the left end. */
const alignToStep = ({ min, step }: Scale, value: number): number =>
  min + Math.round((value - min) / step) * step;

/** Moves a handle to a value in the allowed range, but not beyond the other handle: one step stays between them. */
export function moveHandle(scale: Scale, range: Range, handle: Handle, value: number): Range {
  const { step, lowestAllowed, highestAllowed } = scale;
  const begin = handle === 'begin' ? Math.min(value, range.end - step) : range.begin;
  const end = handle === 'end' ? Math.max(value, range.begin + step) : range.end;
  return {
    begin: clamp(begin, lowestAllowed, highestAllowed),
    end: clamp(end, lowestAllowed, highestAllowed),
  };
}

/** Moves the handle to the step that is nearest to a share of the track. */
export function moveHandleToShare(scale: Scale, range: Range, handle: Handle, share: number): Range {
  const value = alignToStep(scale, valueAt(scale, share));
  return moveHandle(scale, range, handle, value);
}

/** Returns the handle that is nearer to a share of the track, or `preferred` if both are equally near. */
export function nearestHandle(scale: Scale, { begin, end }: Range, share: number, preferred: Handle): Handle {
  const value = valueAt(scale, share);
  // Beyond a handle, the distance to this handle is negative, so it's always the nearer one.
  const [distanceToBegin, distanceToEnd] = [value - begin, end - value];
  if (distanceToBegin === distanceToEnd) return preferred;
  return distanceToBegin < distanceToEnd ? 'begin' : 'end';
}

// A dragged handle is slower while the pointer is above or below the track, so that the player can hit fine steps.

/** Up to this distance between pointer and track, in px, the handle keeps up with the pointer. */
const FULL_SPEED_DISTANCE = 20;
/** From this distance between pointer and track on, in px, the handle is at its slowest. */
export const SLOW_DISTANCE = 50;

/** The player can easily hit a step if the pointer has to move at least this far for it, in px. */
const EASY_STEP_WIDTH = 6;
/** How far a handle moves at least for each px of the pointer, even with very fine steps. */
const MIN_SPEED = 0.03;

/** How far a handle moves for each px of the pointer. `distance` is the distance between pointer and track, in px. */
export function dragSpeed({ min, max, step }: Scale, trackWidth: number, distance: number): number {
  const stepWidth = (trackWidth / (max - min)) * step;
  const slowestSpeed = clamp(stepWidth / EASY_STEP_WIDTH, MIN_SPEED, 1);
  /** How much the handle is slowed down: from 0, where it's as fast as the pointer, to 1, where it's at its slowest. */
  const slowness = clamp((distance - FULL_SPEED_DISTANCE) / (SLOW_DISTANCE - FULL_SPEED_DISTANCE), 0, 1);
  return 1 - (1 - slowestSpeed) * slowness;
}

/**
 * The text for a value on a scale from `shownMin` to `shownMax`. It has as many decimals as a step on this scale needs:
 * 1000 can be shown as "100.0", for example.
 */
export function formatValue(
  { min, max, step }: Scale,
  value: number,
  shownMin = min,
  shownMax = max,
): string {
  // Divides last, since a rounding error could otherwise make 2.5 a little smaller, so that it's rounded down.
  const toShownScale = (distance: number): number => (distance * (shownMax - shownMin)) / (max - min);
  const shownStep = toShownScale(step);
  const decimals = Math.max(0, Math.ceil(-Math.log10(shownStep)));
  const shownValue = shownMin + toShownScale(value - min);
  return shownValue.toFixed(decimals);
}
