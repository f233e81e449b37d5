import type { Curve, Deadzone, HairTrigger } from '#common/records/profile.ts';
import { byte, converted, list, record, type Field } from '../../drivers/encoding/fields.ts';
import { after, kept, oneOf } from './fields.ts';

/** The way from a movement to its output. */
export interface Response {
  deadzone: Deadzone;
  curve: Curve;
}

type Stored = Deadzone & Curve;

const withCurve = (field: Field<Stored>): Field<Response> =>
  converted(
    field,
    ({ points, type, curvature, ...deadzone }) => ({ deadzone, curve: { type, curvature, points } }),
    ({ deadzone, curve }) => ({ ...deadzone, ...curve }),
  );

/** Pages know four curves. Older firmware stores other numbers, too. */
const curveType = oneOf([0, 1, 2, 3]);

/** The curve's points stand within the dead zone. */
export const response = (points: 3 | 5, end = byte): Field<Response> =>
  withCurve(
    record({
      beginDeadzone: byte,
      beginAntiDeadzone: byte,
      points: list(record({ x: byte, y: byte }), points),
      endDeadzone: end,
      endAntiDeadzone: end,
      type: curveType,
      curvature: byte,
    }),
  );

/** All of the dead zone comes first. Its end can be stored in another way than its begin. */
export const orderedResponse = (begin: Field<number>, end: Field<number>, coordinate: Field<number>) =>
  withCurve(
    record({
      beginDeadzone: begin,
      endDeadzone: end,
      beginAntiDeadzone: begin,
      endAntiDeadzone: end,
      type: curveType,
      curvature: byte,
      points: list(record({ x: coordinate, y: coordinate }), 5),
    }),
  );

/** Stored as the distance from the far end. */
const fromEnd = converted<number, number>(
  byte,
  (stored) => 100 - stored,
  (value) => 100 - value,
);

const hairTrigger = kept(
  converted<{ type: number; beginRange: number; endRange: number }, HairTrigger>(
    record({ type: byte, beginRange: byte, endRange: byte }),
    ({ type, ...range }) => ({ enabled: type !== 0, mode: type, ...range }),
    ({ enabled, mode, ...range }) => ({ type: enabled ? mode : 0, ...range }),
  ),
);

export const triggerField = ({ hasInvertedEnd = false } = {}) =>
  converted(
    after(1, record({ hairTrigger, response: response(3, hasInvertedEnd ? fromEnd : byte) })),
    ({ hairTrigger, response }) => ({ hairTrigger, ...response }),
    ({ hairTrigger, deadzone, curve }) => ({ hairTrigger, response: { deadzone, curve } }),
  );
