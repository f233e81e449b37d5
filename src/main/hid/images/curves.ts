import { isDeepStrictEqual } from 'node:util';
import type { ResponseScale } from '#common/models.ts';
import { deepAssign, type PlainObject } from '#common/plain-data.ts';
import type { Curve, CurvePoint, Deadzone } from '#common/records/profile.ts';
import {
  bigEndianWord,
  byte,
  list,
  sameFieldFor,
  struct,
  type Field,
} from '../../drivers/encoding/fields.ts';
import { deadzone } from '../../drivers/plain-settings.ts';
import { sentWhole, switchable } from './fields.ts';

// Controllers store the five points of a curve as positions from 0 to 255, in the area that the dead zone leaves to the
// curve. Pages show per cent of the whole travel, and either all five points or the inner three.

export type CurveRules = ResponseScale;

/** Where the curve begins and ends on an axis, in whole per cent. */
type Limits = readonly [begin: number, end: number];
/** The area that a dead zone leaves to the curve: a part of the travel (x), and a part of the output (y). */
type CurveArea = Record<'x' | 'y', Limits>;

const LAST_POSITION = 255;
/** The five points of a straight line, as they are stored. */
const STRAIGHT_LINE = [0, 0.25, 0.5, 0.75, 1].map((part) => {
  const position = part * LAST_POSITION;
  return { x: position, y: position };
});
/** The area of a curve if there is no dead zone. */
const WHOLE_AREA: CurveArea = { x: [0, 100], y: [0, 100] };

/** Converts the stored position of a curve's point into per cent of the travel: 0 is at `begin`, and 255 at `end`. */
const toPercent = (position: number, [begin, end]: Limits): number =>
  Math.round((position / LAST_POSITION) * (end - begin) + begin);

/** Converts a curve's point from per cent of the travel into the position that is stored, as `toPercent` reads it. */
function toPosition(percent: number, [begin, end]: Limits): number {
  const hasNoRoom = begin === end;
  return hasNoRoom ? 0 : Math.round(((percent - begin) / (end - begin)) * LAST_POSITION);
}

/** Returns the area that a dead zone leaves to the curve, in whole per cent. */
function curveArea(zone: Deadzone, stepsPerPercent: number): CurveArea {
  const toWholePercent = (steps: number): number => Math.round(steps / stepsPerPercent);
  return {
    x: [toWholePercent(zone.beginDeadzone), toWholePercent(zone.endDeadzone)],
    y: [toWholePercent(zone.beginAntiDeadzone), toWholePercent(zone.endAntiDeadzone)],
  };
}

/** Returns the inner three of a curve's five points. Some pages show only these. */
const innerThree = (points: readonly CurvePoint[]): CurvePoint[] => points.slice(1, 4);

/**
 * Converts a stored curve into the one that the pages show. A curve that is off has no stored points, and shows as a
 * straight line.
 */
function toShownCurve(
  stored: Curve,
  zone: Deadzone,
  { curvePointCount, stepsPerPercent }: CurveRules,
): Curve {
  const isOff = stored.points.length === 0;
  const showsThreePoints = curvePointCount === 3;
  // Pages with three points ignore the dead zone while the curve is off.
  const area = isOff && showsThreePoints ? WHOLE_AREA : curveArea(zone, stepsPerPercent);
  const positions = isOff ? STRAIGHT_LINE : stored.points;
  const points = positions.map(({ x, y }) => ({ x: toPercent(x, area.x), y: toPercent(y, area.y) }));
  return { ...stored, points: showsThreePoints ? innerThree(points) : points };
}

/** How the travel of a stick or trigger, or a rotation of the gyro, becomes output. */
interface InputResponse {
  deadzone: Deadzone;
  curve: Curve;
}

/** An edit of a curve or its dead zone: what the pages showed before, and what they show now. */
interface ResponseEdit {
  before: InputResponse;
  after: InputResponse;
}

/**
 * Converts the points of an edited curve from per cent into stored positions. Where the player hasn't moved a point, it
 * keeps its exact position from `storedPoints`, as the pages show it rounded.
 */
function toPositions(
  { before, after }: ResponseEdit,
  storedPoints: readonly CurvePoint[],
  stepsPerPercent: number,
): CurvePoint[] {
  const area = curveArea(after.deadzone, stepsPerPercent);
  const areaBefore = curveArea(before.deadzone, stepsPerPercent);
  return after.curve.points.map((point, index) => {
    const pointBefore = before.curve.points[index];
    const exactPosition = storedPoints[index];
    const positionOn = (axis: 'x' | 'y'): number => {
      // If the dead zone has changed, the same per cent is at another position.
      const isSameArea = isDeepStrictEqual(area[axis], areaBefore[axis]);
      const isUnmoved = isSameArea && point[axis] === pointBefore?.[axis];
      return isUnmoved && exactPosition ? exactPosition[axis] : toPosition(point[axis], area[axis]);
    };
    return { x: positionOn('x'), y: positionOn('y') };
  });
}

/**
 * Converts an edited curve into the one to be stored. `storedPoints` are the five points that are stored now, or none
 * if the curve is off. Returns undefined if the curve stays off.
 */
function toStoredCurve(
  edit: ResponseEdit,
  storedPoints: readonly CurvePoint[],
  { curvePointCount, stepsPerPercent }: CurveRules,
): Curve | undefined {
  const { curve } = edit.after;
  const { curve: curveBefore } = edit.before;
  const wasOff = storedPoints.length === 0;
  // A change of the dead zone alone doesn't switch the curve on.
  if (wasOff && isDeepStrictEqual(curve, curveBefore)) return undefined;

  const showsAllPoints = curvePointCount === 5;
  if (showsAllPoints) return { ...curve, points: toPositions(edit, storedPoints, stepsPerPercent) };

  // The pages show the inner three points. If the edited curve has more, the others are ignored.
  const innerPositions = toPositions(edit, innerThree(storedPoints), stepsPerPercent).slice(0, 3);
  // Once the player moves a point, the outer two become those of a straight line.
  const hasMovedPoint = !isDeepStrictEqual(curve.points, curveBefore.points);
  const outerSource = wasOff || hasMovedPoint ? STRAIGHT_LINE : storedPoints;
  return { ...curve, points: [outerSource.at(0)!, ...innerPositions, outerSource.at(-1)!] };
}

/** The value that `storedCurve` reads while a curve is switched off. */
const switchedOffCurve = (): Curve => ({ type: 0, curvature: 100, points: [] });

/** The straight line that the pages show for a curve that is switched off. */
export const straightCurve = (zone: Deadzone, rules: CurveRules): Curve =>
  toShownCurve(switchedOffCurve(), zone, rules);

const storedPoint = struct({ x: byte, y: byte });
const curveSettings = struct({ type: byte, curvature: byte, points: list(storedPoint, 5) });
/** A curve as the controller stores it. */
export const storedCurve = switchable<Curve>(sentWhole(curveSettings), switchedOffCurve);

/** Makes a field read and write its curve as the pages show it. `field` itself has the curve as it's stored. */
export const withShownCurve = <Value extends InputResponse>(
  field: Field<Value>,
  rules: CurveRules,
): Field<Value> => {
  const readShown: Field<Value>['read'] = (bytes, offset) => {
    const stored = field.read(bytes, offset);
    return { ...stored, curve: toShownCurve(stored.curve, stored.deadzone, rules) };
  };
  return {
    size: field.size,
    valueSizes: field.valueSizes,
    acceptsPartialChanges: true,
    read: readShown,
    write(bytes, offset, changes) {
      const before = readShown(bytes, offset);
      const after = structuredClone(before);
      deepAssign(after as unknown as PlainObject, changes as unknown as PlainObject);
      const storedPoints = field.read(bytes, offset).curve.points;
      // Stored points depend on the dead zone. So the curve is also converted if only the dead zone changes.
      const curve = toStoredCurve({ before, after }, storedPoints, rules);
      const storedChanges = { ...changes, curve };
      // A new curve fits the dead zone that the pages show. That can be a default which isn't stored yet.
      if (changes.curve) storedChanges.deadzone = after.deadzone;
      field.write(bytes, offset, storedChanges);
    },
  };
};

/**
 * The four limits of a dead zone, in steps of 1 %, or of 0.1 % if `stepsPerPercent` is 10. If the dead zone is switched
 * off, the limits read as 5 % and 100 %.
 */
export const deadzoneField = (stepsPerPercent: CurveRules['stepsPerPercent']): Field<Deadzone> => {
  const limit = stepsPerPercent === 1 ? byte : bigEndianWord;
  return switchable<Deadzone>(
    struct(sameFieldFor(['beginDeadzone', 'endDeadzone', 'beginAntiDeadzone', 'endAntiDeadzone'], limit)),
    () => deadzone(5, 100, stepsPerPercent),
  );
};
