import type { ResponseScale } from '#common/models.ts';
import type { Curve, Deadzone } from '#common/records/profile.ts';
import { deadzoneRange } from '#common/setting-ranges.ts';
import { resolveDeadzoneRange } from '../utils/dead-zones.ts';
import { curveBetween, CUSTOM, midPointsOf } from './curve-points.ts';

/** How the movement of a stick or trigger becomes output. */
export type InputResponse = { deadzone: Deadzone; curve: Curve };

/** How a stick or trigger of a model stores its response. */
export interface ResponseKind extends ResponseScale {
  /** There is no curve to set: outside the dead zone, the output follows the movement directly. */
  isPlain?: boolean;
  /** The step of the slider for each range. */
  sliderSteps: Readonly<Record<DeadzoneField, number>>;
}

/** The smallest distance between the begin and the end of a range, in per cent. The curve needs it. */
const MIN_GAP = 10;

/**
 * "Deadzone" is the range of the movement that changes the output, and "AntiDeadzone" the range of the output itself.
 */
export type DeadzoneField = 'Deadzone' | 'AntiDeadzone';

export const rangeOf = (deadzone: Deadzone, field: DeadzoneField): [begin: number, end: number] => [
  deadzone[`begin${field}`],
  deadzone[`end${field}`],
];

/** The response as props of `DeadzoneIndicator.vue`. */
export const drawingOf = (
  { deadzone, curve }: InputResponse,
  { deadzoneSteps, curvePoints }: ResponseKind,
) => ({
  ...deadzone,
  ...curve,
  midPoints: curvePoints,
  scale1000: deadzoneSteps === 10,
});

/**
 * Calculates the points of the curve, unless the player sets them. The controller stores points for every curve type.
 */
function withCalculatedPoints({ deadzone, curve }: InputResponse, kind: ResponseKind): InputResponse {
  if (curve.type === CUSTOM) return { deadzone, curve };
  const toPercent = (steps: number): number => steps / kind.deadzoneSteps;
  const calculatedCurve = curveBetween(
    { x: toPercent(deadzone.beginDeadzone), y: toPercent(deadzone.beginAntiDeadzone) },
    { x: toPercent(deadzone.endDeadzone), y: toPercent(deadzone.endAntiDeadzone) },
    curve.type,
    curve.curvature,
  );
  return { deadzone, curve: { ...curve, points: midPointsOf(calculatedCurve, kind.curvePoints) } };
}

/** Returns the response with a changed curve. A custom curve starts with the points of the curve before it. */
export function withCurve(
  response: InputResponse,
  kind: ResponseKind,
  changes: Partial<Curve>,
): InputResponse {
  const { deadzone, curve } = withCalculatedPoints(response, kind);
  return withCalculatedPoints({ deadzone, curve: { ...curve, ...changes } }, kind);
}

/**
 * Returns the response with a changed range. Its ends are corrected to what the controller accepts: they keep a gap, or
 * stay outside the points of a custom curve.
 */
export function withRange(
  { deadzone, curve }: InputResponse,
  kind: ResponseKind,
  field: DeadzoneField,
  range: readonly [begin: number, end: number],
): InputResponse {
  const { min, max } = resolveDeadzoneRange(range, {
    field,
    minGap: kind.isPlain ? 0 : MIN_GAP * kind.deadzoneSteps,
    isCustomCurve: !kind.isPlain && curve.type === CUSTOM,
    curvePoints: curve.points,
    currentBegin: deadzone[`begin${field}`],
    rangeMax: deadzoneRange(kind).max,
  });
  const changedDeadzone = { ...deadzone, [`begin${field}`]: min, [`end${field}`]: max };
  return withCalculatedPoints({ deadzone: changedDeadzone, curve }, kind);
}

/** A straight line, which begins at `beginPercent` of both the movement and the output. */
export function defaultResponse(kind: ResponseKind, beginPercent = 10): InputResponse {
  const [begin, end] = [beginPercent * kind.deadzoneSteps, 100 * kind.deadzoneSteps];
  const deadzone = {
    beginDeadzone: begin,
    endDeadzone: end,
    beginAntiDeadzone: begin,
    endAntiDeadzone: end,
  };
  return withCalculatedPoints({ deadzone, curve: { type: 0, curvature: 100, points: [] } }, kind);
}
