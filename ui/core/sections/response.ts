import type { ResponseScale } from '#common/models.ts';
import type { Curve, Deadzone } from '#common/records/profile.ts';
import { deadzoneRange } from '#common/setting-ranges.ts';
import { resolveDeadzoneRange } from '../utils/dead-zones.ts';
import { curveBetween, CUSTOM, midPointsOf } from './curve-points.ts';

/** How a movement becomes output. */
export type InputResponse = { deadzone: Deadzone; curve: Curve };

/** How a part of a controller stores its responses. */
export interface ResponseKind extends ResponseScale {
  /** The output follows the movement as it is, once that has left the dead zone. */
  isPlain?: boolean;
  sliderSteps: Readonly<Record<DeadzoneField, number>>;
}

/** Between the two ends of a dead zone that a curve joins, in per cent. */
const GAP = 10;

/** The ways of the movement that give no more output, or the output that is never left. */
export type DeadzoneField = 'Deadzone' | 'AntiDeadzone';

export const rangeOf = (deadzone: Deadzone, field: DeadzoneField): [begin: number, end: number] => [
  deadzone[`begin${field}`],
  deadzone[`end${field}`],
];

/** For the widget that draws it. */
export const drawingOf = (
  { deadzone, curve }: InputResponse,
  { deadzoneSteps, curvePoints }: ResponseKind,
) => ({
  ...deadzone,
  ...curve,
  midPoints: curvePoints,
  scale1000: deadzoneSteps === 10,
});

/** A curve that follows a formula is stored as points of it, too. */
function withFormulaPoints({ deadzone, curve }: InputResponse, kind: ResponseKind): InputResponse {
  if (curve.type === CUSTOM) return { deadzone, curve };
  const percent = (steps: number): number => steps / kind.deadzoneSteps;
  const drawn = curveBetween(
    { x: percent(deadzone.beginDeadzone), y: percent(deadzone.beginAntiDeadzone) },
    { x: percent(deadzone.endDeadzone), y: percent(deadzone.endAntiDeadzone) },
    curve.type,
    curve.curvature,
  );
  return { deadzone, curve: { ...curve, points: midPointsOf(drawn, kind.curvePoints) } };
}

/** What the user draws begins as the curve that was there. */
export function withCurve(
  response: InputResponse,
  kind: ResponseKind,
  changes: Partial<Curve>,
): InputResponse {
  const { deadzone, curve } = withFormulaPoints(response, kind);
  return withFormulaPoints({ deadzone, curve: { ...curve, ...changes } }, kind);
}

/** The ends come to stand where the controller can take them: beside the points of a curve that the player drew. */
export function withRange(
  { deadzone, curve }: InputResponse,
  kind: ResponseKind,
  field: DeadzoneField,
  range: readonly [begin: number, end: number],
): InputResponse {
  const { min, max } = resolveDeadzoneRange(range, {
    field,
    minGap: kind.isPlain ? 0 : GAP * kind.deadzoneSteps,
    isCustomCurve: !kind.isPlain && curve.type === CUSTOM,
    curvePoints: curve.points,
    currentBegin: deadzone[`begin${field}`],
    rangeMax: deadzoneRange(kind).max,
  });
  const moved = { ...deadzone, [`begin${field}`]: min, [`end${field}`]: max };
  return withFormulaPoints({ deadzone: moved, curve }, kind);
}

/** Straight, from so many per cent of the way on. */
export function defaultResponse(kind: ResponseKind, rest = 10): InputResponse {
  const [begin, end] = [rest * kind.deadzoneSteps, 100 * kind.deadzoneSteps];
  const deadzone = {
    beginDeadzone: begin,
    endDeadzone: end,
    beginAntiDeadzone: begin,
    endAntiDeadzone: end,
  };
  return withFormulaPoints({ deadzone, curve: { type: 0, curvature: 100, points: [] } }, kind);
}
