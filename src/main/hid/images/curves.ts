import { isDeepStrictEqual } from 'node:util';
import type { ResponseScale } from '#common/models.ts';
import type { Curve, CurvePoint, Deadzone } from '#common/records/profile.ts';
import { byte, each, list, record, single, switched, word, type Field } from './fields.ts';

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

const convert = (
  points: CurvePoint[],
  to: (value: number, span: Span) => number,
  [x, y]: readonly [Span, Span],
): CurvePoint[] => points.map((point) => ({ x: to(point.x, x), y: to(point.y, y) }));

function spansOf(zone: Deadzone, steps: number): [x: Span, y: Span] {
  const percent = (value: number): number => Math.round(value / steps);
  return [
    [percent(zone.beginDeadzone), percent(zone.endDeadzone)],
    [percent(zone.beginAntiDeadzone), percent(zone.endAntiDeadzone)],
  ];
}

/** A stored curve without points is the straight line. */
function fromDevice(stored: Curve, zone: Deadzone, { curvePoints, deadzoneSteps }: CurveRules): Curve {
  const isLine = !stored.points.length;
  const spans = isLine && curvePoints === 3 ? ([WHOLE, WHOLE] as const) : spansOf(zone, deadzoneSteps);
  const points = convert(isLine ? STRAIGHT : stored.points, toPercent, spans);
  return { ...stored, points: curvePoints === 3 ? points.slice(1, 4) : points };
}

function toDevice(curve: Curve, zone: Deadzone, { curvePoints, deadzoneSteps }: CurveRules): Curve {
  const points = convert(curve.points, toPosition, spansOf(zone, deadzoneSteps));
  const [first, , , , last] = STRAIGHT;
  return { ...curve, points: curvePoints === 3 ? [first!, ...points.slice(0, 3), last!] : points };
}

export const deadzone = (begin: number, end: number, steps: CurveRules['deadzoneSteps']): Deadzone => ({
  beginDeadzone: begin * steps,
  endDeadzone: end * steps,
  beginAntiDeadzone: 0,
  endAntiDeadzone: 100 * steps,
});

const unset = (): Curve => ({ type: 0, curvature: 100, points: [] });
export const straightCurve = (zone: Deadzone, rules: CurveRules): Curve => fromDevice(unset(), zone, rules);

export const storedCurve = switched<Curve>(
  single(record({ type: byte, curvature: byte, points: list(record({ x: byte, y: byte }), 5) })),
  unset,
);

/**
 * Shows the stored curve of a packet as pages know it. A curve that nobody changed keeps its positions:
 * per cent are coarser, and on the way back they would move.
 */
export const withCurve = <Packet extends { deadzone: Deadzone; curve: Curve }>(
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
    read: (image, at) => shown(packet.read(image, at)),
    write(image, at, value) {
      const { curve, deadzone } = shown(packet.read(image, at));
      const isKept = !value.curve || isDeepStrictEqual([value.curve, value.deadzone], [curve, deadzone]);
      const stored = isKept ? undefined : toDevice(value.curve, value.deadzone, rules);
      packet.write(image, at, { ...value, curve: stored } as Packet);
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
