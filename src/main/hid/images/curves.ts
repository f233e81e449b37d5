import { isDeepStrictEqual } from 'node:util';
import type { ResponseScale } from '#common/models.ts';
import { deepAssign, type PlainRecord } from '#common/plain-data.ts';
import type { Curve, CurvePoint, Deadzone } from '#common/records/profile.ts';
import { bigEndianWord, byte, each, list, record, type Field } from '../../drivers/encoding/fields.ts';
import { deadzone } from '../../drivers/plain-settings.ts';
import { sentWhole, switchable } from './fields.ts';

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

/** Converts a position within the dead zone (0 to 255) to per cent of the whole travel. */
const toPercent = (position: number, [begin, end]: Span): number =>
  Math.round((position / LAST_POSITION) * (end - begin) + begin);

/** The opposite of `toPercent`. In a span without a length, every position is 0. */
const toPosition = (percent: number, [begin, end]: Span): number =>
  begin === end ? 0 : Math.round(((percent - begin) / (end - begin)) * LAST_POSITION);

/** The spans of input (x) and output (y) that a dead zone leaves to the curve. */
function spansOf(zone: Deadzone, stepsPerPercent: number): Spans {
  const toWholePercent = (steps: number): number => Math.round(steps / stepsPerPercent);
  return {
    x: [toWholePercent(zone.beginDeadzone), toWholePercent(zone.endDeadzone)],
    y: [toWholePercent(zone.beginAntiDeadzone), toWholePercent(zone.endAntiDeadzone)],
  };
}

/** Converts a stored curve for the pages. A curve that is switched off has no points and shows as a straight line. */
function toShownCurve(stored: Curve, zone: Deadzone, { curvePoints, deadzoneSteps }: CurveRules): Curve {
  const isOff = stored.points.length === 0;
  const showsInnerPoints = curvePoints === 3;
  const spans =
    isOff && showsInnerPoints ? { x: WHOLE_TRAVEL, y: WHOLE_TRAVEL } : spansOf(zone, deadzoneSteps);
  const storedPoints = isOff ? STRAIGHT_LINE : stored.points;
  const points = storedPoints.map(({ x, y }) => ({ x: toPercent(x, spans.x), y: toPercent(y, spans.y) }));
  return { ...stored, points: showsInnerPoints ? points.slice(1, 4) : points };
}

interface InputResponse {
  deadzone: Deadzone;
  curve: Curve;
}

/**
 * Converts the points that the pages show to stored ones. Points that nobody moved keep their stored position from
 * `pointsBefore`: per cent are coarser, so converting them back would shift the points.
 */
function toStoredPoints(
  shown: InputResponse,
  shownBefore: InputResponse,
  pointsBefore: readonly CurvePoint[],
  stepsPerPercent: number,
): CurvePoint[] {
  const spans = spansOf(shown.deadzone, stepsPerPercent);
  const spansBefore = spansOf(shownBefore.deadzone, stepsPerPercent);
  const storedPosition = (index: number, axis: 'x' | 'y'): number => {
    const percent = shown.curve.points[index]![axis];
    const percentBefore = shownBefore.curve.points[index]?.[axis];
    const isUnmoved = percent === percentBefore && isDeepStrictEqual(spans[axis], spansBefore[axis]);
    const positionBefore = isUnmoved ? pointsBefore[index]?.[axis] : undefined;
    return positionBefore ?? toPosition(percent, spans[axis]);
  };
  return shown.curve.points.map((_, index) => ({
    x: storedPosition(index, 'x'),
    y: storedPosition(index, 'y'),
  }));
}

/**
 * Converts a curve from the pages for the controller, which has stored `pointsBefore` until now.
 *
 * Returns undefined for a curve that is switched off and that nobody has changed. It stays off, and so a straight line,
 * also in another dead zone.
 */
function toStoredCurve(
  shown: InputResponse,
  shownBefore: InputResponse,
  pointsBefore: readonly CurvePoint[],
  { curvePoints, deadzoneSteps }: CurveRules,
): Curve | undefined {
  const wasOff = pointsBefore.length === 0;
  if (wasOff && isDeepStrictEqual(shown.curve, shownBefore.curve)) return undefined;
  if (curvePoints === 5) {
    const points = toStoredPoints(shown, shownBefore, pointsBefore, deadzoneSteps);
    return { ...shown.curve, points };
  }
  const innerPoints = toStoredPoints(shown, shownBefore, pointsBefore.slice(1, 4), deadzoneSteps);
  // The pages don't know the outer points. They stay until the player draws another curve.
  const keepsOuterPoints = !wasOff && isDeepStrictEqual(shown.curve.points, shownBefore.curve.points);
  const [first, , , , last] = keepsOuterPoints ? pointsBefore : STRAIGHT_LINE;
  return { ...shown.curve, points: [first!, ...innerPoints.slice(0, 3), last!] };
}

/** Without points, it acts as a straight line. */
const switchedOffCurve = (): Curve => ({ type: 0, curvature: 100, points: [] });

/** The straight line of a curve that is switched off, as the pages show it. */
export const straightCurve = (zone: Deadzone, rules: CurveRules): Curve =>
  toShownCurve(switchedOffCurve(), zone, rules);

/** A curve as the controller stores it, with points from 0 to 255. */
export const storedCurve = switchable<Curve>(
  sentWhole(record({ type: byte, curvature: byte, points: list(record({ x: byte, y: byte }), 5) })),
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
    valueSizes: field.valueSizes,
    acceptsPartialChanges: true,
    read: (bytes, offset) => toShown(field.read(bytes, offset)),
    write(bytes, offset, changes) {
      const stored = field.read(bytes, offset);
      const shownBefore = toShown(stored);
      // Read once more, as `deepAssign` changes the record that it gets.
      const shown = toShown(field.read(bytes, offset));
      deepAssign(shown as unknown as PlainRecord, changes as unknown as PlainRecord);
      const curve = toStoredCurve(shown, shownBefore, stored.curve.points, rules);
      // The points are positions within the dead zone that is shown, so that is stored with them and switched on.
      const deadzoneOfCurve = changes.curve && { deadzone: shown.deadzone };
      field.write(bytes, offset, { ...changes, ...deadzoneOfCurve, curve });
    },
  };
};

/** The limits of a dead zone. They are stored in steps, of which 1 or more make one per cent. */
export const deadzoneField = (stepsPerPercent: CurveRules['deadzoneSteps']): Field<Deadzone> => {
  const limit = stepsPerPercent === 1 ? byte : bigEndianWord;
  return switchable<Deadzone>(
    record(each(['beginDeadzone', 'endDeadzone', 'beginAntiDeadzone', 'endAntiDeadzone'], limit)),
    () => deadzone(5, 100, stepsPerPercent),
  );
};
