import { isDeepStrictEqual } from 'node:util';
import type { ResponseScale } from '#common/models.ts';
import { deepAssign, type PlainRecord } from '#common/plain-data.ts';
import type { Curve, CurvePoint, Deadzone } from '#common/records/profile.ts';
import { byte, each, list, record, word, type Field } from '../../drivers/encoding/fields.ts';
import { deadzone } from '../../drivers/plain-settings.ts';
import { single, switched } from './fields.ts';

/**
 * How pages show curves. Controllers store five points, as positions from 0 to 255 within the dead zone. Pages show per
 * cent of the whole travel, and either all five points or the inner three.
 */
export type CurveRules = ResponseScale;

/** A range in per cent of the whole travel. */
type Span = readonly [begin: number, end: number];
type Spans = Record<'x' | 'y', Span>;

const LAST_POSITION = 255;
/** The stored points of a straight line. */
const STRAIGHT_LINE = [0, 0.25, 0.5, 0.75, 1].map((part) => {
  const position = part * LAST_POSITION;
  return { x: position, y: position };
});
const WHOLE_TRAVEL: Span = [0, 100];

const toPercent = (position: number, [begin, end]: Span): number =>
  Math.round((position / LAST_POSITION) * (end - begin) + begin);

const toPosition = (percent: number, [begin, end]: Span): number =>
  begin === end ? 0 : Math.round(((percent - begin) / (end - begin)) * LAST_POSITION);

/** The spans of input (x) and output (y) that a dead zone leaves to the curve. */
function spansOf(zone: Deadzone, steps: number): Spans {
  const percent = (value: number): number => Math.round(value / steps);
  return {
    x: [percent(zone.beginDeadzone), percent(zone.endDeadzone)],
    y: [percent(zone.beginAntiDeadzone), percent(zone.endAntiDeadzone)],
  };
}

/** Converts a stored curve for the pages. A curve that is switched off has no points and shows as a straight line. */
function toShownCurve(stored: Curve, zone: Deadzone, { curvePoints, deadzoneSteps }: CurveRules): Curve {
  const isLine = !stored.points.length;
  const spans =
    isLine && curvePoints === 3 ? { x: WHOLE_TRAVEL, y: WHOLE_TRAVEL } : spansOf(zone, deadzoneSteps);
  const points = (isLine ? STRAIGHT_LINE : stored.points).map(({ x, y }) => ({
    x: toPercent(x, spans.x),
    y: toPercent(y, spans.y),
  }));
  return { ...stored, points: curvePoints === 3 ? points.slice(1, 4) : points };
}

interface InputResponse {
  deadzone: Deadzone;
  curve: Curve;
}

/**
 * Converts a curve from the pages for the controller. Points that nobody moved keep their stored position: per cent are
 * coarser, so converting them back would shift the points.
 *
 * Returns undefined for a curve that is switched off and that nobody has changed. It stays off, and so a straight line,
 * also in another dead zone.
 */
function toStoredCurve(
  shown: InputResponse,
  shownBefore: InputResponse,
  storedPoints: readonly CurvePoint[],
  { curvePoints, deadzoneSteps }: CurveRules,
): Curve | undefined {
  if (!storedPoints.length && isDeepStrictEqual(shown.curve, shownBefore.curve)) return undefined;
  const spans = spansOf(shown.deadzone, deadzoneSteps);
  const spansBefore = spansOf(shownBefore.deadzone, deadzoneSteps);
  const editablePoints = curvePoints === 3 ? storedPoints.slice(1, 4) : storedPoints;
  const points = shown.curve.points.map((point, index) => {
    const position = (axis: 'x' | 'y'): number => {
      const isUnchanged =
        point[axis] === shownBefore.curve.points[index]?.[axis] &&
        isDeepStrictEqual(spans[axis], spansBefore[axis]);
      const storedPosition = isUnchanged ? editablePoints[index]?.[axis] : undefined;
      return storedPosition ?? toPosition(point[axis], spans[axis]);
    };
    return { x: position('x'), y: position('y') };
  });
  if (curvePoints === 5) return { ...shown.curve, points };
  // The pages don't know the outer points. They stay until the player draws another curve.
  const isSameCurve = storedPoints.length && isDeepStrictEqual(shown.curve.points, shownBefore.curve.points);
  const [first, , , , last] = isSameCurve ? storedPoints : STRAIGHT_LINE;
  return { ...shown.curve, points: [first!, ...points.slice(0, 3), last!] };
}

const switchedOffCurve = (): Curve => ({ type: 0, curvature: 100, points: [] });
export const straightCurve = (zone: Deadzone, rules: CurveRules): Curve =>
  toShownCurve(switchedOffCurve(), zone, rules);

export const storedCurve = switched<Curve>(
  single(record({ type: byte, curvature: byte, points: list(record({ x: byte, y: byte }), 5) })),
  switchedOffCurve,
);

/** Converts the stored curve in a field to the one that pages show, and back. */
export const withCurve = <Value extends InputResponse>(
  field: Field<Value>,
  rules: CurveRules,
): Field<Value> => {
  const toShown = (stored: Value): Value => ({
    ...stored,
    curve: toShownCurve(stored.curve, stored.deadzone, rules),
  });
  return {
    size: field.size,
    parts: field.parts,
    takesChanges: true,
    read: (image, at) => toShown(field.read(image, at)),
    write(image, at, changes) {
      const stored = field.read(image, at);
      const shown = toShown(field.read(image, at));
      deepAssign(shown as unknown as PlainRecord, changes as unknown as PlainRecord);
      const curve = toStoredCurve(shown, toShown(stored), stored.curve.points, rules);
      // The points are positions within the dead zone that is shown, so that is stored with them and switched on.
      const deadzoneOfCurve = changes.curve && { deadzone: shown.deadzone };
      field.write(image, at, { ...changes, ...deadzoneOfCurve, curve });
    },
  };
};

/** `steps` is the number of steps that make one per cent in the stored limits. */
export const deadzoneField = (steps: CurveRules['deadzoneSteps']): Field<Deadzone> =>
  switched<Deadzone>(
    record(
      each(
        ['beginDeadzone', 'endDeadzone', 'beginAntiDeadzone', 'endAntiDeadzone'],
        steps === 1 ? byte : word,
      ),
    ),
    () => deadzone(5, 100, steps),
  );
