import type { ResponseScale } from '#common/models.ts';
import type { Curve, Deadzone } from '#common/records/profile.ts';
import { deadzoneRange } from '#common/setting-ranges.ts';
import { resolveDeadzoneRange } from '../utils/dead-zones.ts';
import { curveBetween, CUSTOM_CURVE, midPointsOf, STRAIGHT_LINE } from './curve-points.ts';

export type InputResponse = { deadzone: Deadzone; curve: Curve };

/** What the player can set in the response of a model's sticks or triggers, and how profiles store it. */
export interface ResponseKind extends ResponseScale {
  /** The player can only set a dead zone. Outside it, the output follows the travel directly. */
  hasNoCurve?: boolean;
  /** By how much one step of the slider changes the stored value. */
  sliderSteps: Readonly<Record<DeadzoneField, number>>;
}

/** The smallest distance between the begin and the end of a range, in per cent. It leaves room for the curve. */
const MIN_GAP = 10;

/** "Deadzone" is the part of the travel that changes the output. "AntiDeadzone" is the range of the output. */
export type DeadzoneField = 'Deadzone' | 'AntiDeadzone';

export const rangeOf = (deadzone: Deadzone, field: DeadzoneField): [begin: number, end: number] => [
  deadzone[`begin${field}`],
  deadzone[`end${field}`],
];

/** The props with which `DeadzoneIndicator.vue` draws the curve. Each setting is a prop of the same name. */
export const curveProps = (
  { deadzone, curve }: InputResponse,
  { stepsPerPercent, curvePointCount }: ResponseKind,
) => ({
  ...deadzone,
  ...curve,
  midPointCount: curvePointCount,
  // True if the dead zones are in per mille, and false if they are in per cent.
  scale1000: stepsPerPercent === 10,
});

/**
 * Returns the response with calculated points for its curve, as controllers store points for every type of curve. The
 * points of a custom curve stay as the player has set them.
 */
function withCalculatedPoints({ deadzone, curve }: InputResponse, kind: ResponseKind): InputResponse {
  if (curve.type === CUSTOM_CURVE) return { deadzone, curve };
  const toPercent = (steps: number): number => steps / kind.stepsPerPercent;
  const calculatedCurve = curveBetween(
    { x: toPercent(deadzone.beginDeadzone), y: toPercent(deadzone.beginAntiDeadzone) },
    { x: toPercent(deadzone.endDeadzone), y: toPercent(deadzone.endAntiDeadzone) },
    curve.type,
    curve.curvature,
  );
  return { deadzone, curve: { ...curve, points: midPointsOf(calculatedCurve, kind.curvePointCount) } };
}

/** Returns the response with a changed curve, whose points are calculated anew. */
export function withCurve(
  response: InputResponse,
  kind: ResponseKind,
  changes: Partial<Curve>,
): InputResponse {
  // A new custom curve begins with the shape of the previous curve. The stored points of the previous curve can be
  // wrong, so they are calculated before the change, too.
  const { deadzone, curve: previousCurve } = withCalculatedPoints(response, kind);
  return withCalculatedPoints({ deadzone, curve: { ...previousCurve, ...changes } }, kind);
}

/**
 * Returns the response with another dead zone (`field` is "Deadzone") or output range ("AntiDeadzone"). `newRange` is
 * in the steps that the profile stores. It is corrected if it leaves too little room for the curve.
 */
export function withRange(
  { deadzone, curve }: InputResponse,
  kind: ResponseKind,
  field: DeadzoneField,
  newRange: readonly [begin: number, end: number],
): InputResponse {
  const [beginName, endName] = [`begin${field}`, `end${field}`] as const;
  const hasCurve = !kind.hasNoCurve;
  const correctedRange = resolveDeadzoneRange(newRange, {
    field,
    minGap: hasCurve ? MIN_GAP * kind.stepsPerPercent : 0,
    isCustomCurve: hasCurve && curve.type === CUSTOM_CURVE,
    curvePoints: curve.points,
    // The difference to the current begin tells whether the player has moved the begin or the end.
    currentBegin: deadzone[beginName],
    rangeMax: deadzoneRange(kind).max,
  });
  const newDeadzone = { ...deadzone, [beginName]: correctedRange.min, [endName]: correctedRange.max };
  return withCalculatedPoints({ deadzone: newDeadzone, curve }, kind);
}

/** Returns a response with a straight line, which begins at `beginPercent` of both the travel and the output. */
export function defaultResponse(kind: ResponseKind, beginPercent = 10): InputResponse {
  const begin = beginPercent * kind.stepsPerPercent;
  const end = 100 * kind.stepsPerPercent;
  const travelRange = { beginDeadzone: begin, endDeadzone: end };
  const outputRange = { beginAntiDeadzone: begin, endAntiDeadzone: end };
  // The curvature has no effect until the player chooses another type of curve.
  const curve = { type: STRAIGHT_LINE, curvature: 100, points: [] };
  return withCalculatedPoints({ deadzone: { ...travelRange, ...outputRange }, curve }, kind);
}
