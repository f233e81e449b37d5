import { isDeepStrictEqual } from 'node:util';
import type { ResponseScale } from '#common/models.ts';
import { deepAssign, type PlainRecord } from '#common/plain-data.ts';
import type { Curve, CurvePoint, Deadzone } from '#common/records/profile.ts';
import { byte, each, list, record, word, type Field } from '../../drivers/encoding/fields.ts';
import { deadzone } from '../../drivers/plain-settings.ts';
import { single, switched } from './fields.ts';

/**
 * Controllers keep five points as positions from 0 to 255 within the dead zone. Pages show per cent of the
 * whole travel, and either all five points or the inner three.
 */
export type CurveRules = ResponseScale;

type Span = readonly [begin: number, end: number];

const LAST_POSITION = 255;
const STRAIGHT = [0, 0.25, 0.5, 0.75, 1].map((part) => {
  const position = part * LAST_POSITION;
  return { x: position, y: position };
});
const WHOLE: Span = [0, 100];

const toPercent = (position: number, [begin, end]: Span): number =>
  Math.round((position / LAST_POSITION) * (end - begin) + begin);

const toPosition = (percent: number, [begin, end]: Span): number =>
  begin === end ? 0 : Math.round(((percent - begin) / (end - begin)) * LAST_POSITION);

type Spans = Record<'x' | 'y', Span>;

function spansOf(zone: Deadzone, steps: number): Spans {
  const percent = (value: number): number => Math.round(value / steps);
  return {
    x: [percent(zone.beginDeadzone), percent(zone.endDeadzone)],
    y: [percent(zone.beginAntiDeadzone), percent(zone.endAntiDeadzone)],
  };
}

/** A stored curve without points is the straight line. */
function fromDevice(stored: Curve, zone: Deadzone, { curvePoints, deadzoneSteps }: CurveRules): Curve {
  const isLine = !stored.points.length;
  const spans = isLine && curvePoints === 3 ? { x: WHOLE, y: WHOLE } : spansOf(zone, deadzoneSteps);
  const points = (isLine ? STRAIGHT : stored.points).map(({ x, y }) => ({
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
 * What nobody moved keeps its position: per cent are coarser, and on the way back it would move. Nothing when the curve
 * stays off, and with it the straight line, in whatever dead zone.
 */
function toDevice(
  now: InputResponse,
  before: InputResponse,
  held: readonly CurvePoint[],
  { curvePoints, deadzoneSteps }: CurveRules,
): Curve | undefined {
  if (!held.length && isDeepStrictEqual(now.curve, before.curve)) return undefined;
  const [spans, oldSpans] = [spansOf(now.deadzone, deadzoneSteps), spansOf(before.deadzone, deadzoneSteps)];
  const shown = curvePoints === 3 ? held.slice(1, 4) : held;
  const points = now.curve.points.map((point, index) => {
    const position = (axis: 'x' | 'y'): number => {
      const isKept =
        point[axis] === before.curve.points[index]?.[axis] && isDeepStrictEqual(spans[axis], oldSpans[axis]);
      return (isKept ? shown[index]?.[axis] : undefined) ?? toPosition(point[axis], spans[axis]);
    };
    return { x: position('x'), y: position('y') };
  });
  if (curvePoints === 5) return { ...now.curve, points };
  const isOld = held.length && isDeepStrictEqual(now.curve.points, before.curve.points);
  const [first, , , , last] = isOld ? held : STRAIGHT;
  return { ...now.curve, points: [first!, ...points.slice(0, 3), last!] };
}

const unset = (): Curve => ({ type: 0, curvature: 100, points: [] });
export const straightCurve = (zone: Deadzone, rules: CurveRules): Curve => fromDevice(unset(), zone, rules);

export const storedCurve = switched<Curve>(
  single(record({ type: byte, curvature: byte, points: list(record({ x: byte, y: byte }), 5) })),
  unset,
);

/** Shows the stored curve of a packet as pages know it. */
export const withCurve = <Packet extends InputResponse>(
  packet: Field<Packet>,
  rules: CurveRules,
): Field<Packet> => {
  const shown = (stored: Packet): Packet => ({
    ...stored,
    curve: fromDevice(stored.curve, stored.deadzone, rules),
  });
  return {
    size: packet.size,
    parts: packet.parts,
    takesChanges: true,
    read: (image, at) => shown(packet.read(image, at)),
    write(image, at, changes) {
      const [held, now] = [packet.read(image, at), shown(packet.read(image, at))];
      deepAssign(now as unknown as PlainRecord, changes as unknown as PlainRecord);
      const curve = toDevice(now, shown(held), held.curve.points, rules);
      // Its points lie within the dead zone that is shown, so that has to be on.
      packet.write(image, at, { ...changes, ...(changes.curve && { deadzone: now.deadzone }), curve });
    },
  };
};

export const deadzoneOf = (steps: CurveRules['deadzoneSteps']): Field<Deadzone> =>
  switched<Deadzone>(
    record(
      each(
        ['beginDeadzone', 'endDeadzone', 'beginAntiDeadzone', 'endAntiDeadzone'],
        steps === 1 ? byte : word,
      ),
    ),
    () => deadzone(5, 100, steps),
  );
