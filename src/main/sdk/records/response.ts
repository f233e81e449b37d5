import type { Curve, Deadzone, HairTrigger } from '#common/records/profile.ts';
import { byte, converted, list, record, type Field } from '../../drivers/encoding/fields.ts';
import { indexIn, lossy, skip } from './fields.ts';

/** How a movement becomes output: the dead zone, and the curve within it. */
export interface Response {
  deadzone: Deadzone;
  curve: Curve;
}

type StoredResponse = Deadzone & Curve;

/** Splits the stored values into dead zone and curve. */
const toResponse = (field: Field<StoredResponse>): Field<Response> =>
  converted(
    field,
    ({ points, type, curvature, ...deadzone }) => ({ deadzone, curve: { type, curvature, points } }),
    ({ deadzone, curve }) => ({ ...deadzone, ...curve }),
  );

/** The pages know four types of curves. Old firmware also stores other numbers, which read as the first type. */
const curveType = indexIn([0, 1, 2, 3]);

/** Stored with the curve's points between the begin of the dead zone and its end. */
export const response = (points: 3 | 5, end = byte): Field<Response> =>
  toResponse(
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

/** Stored with the whole dead zone before the curve. Its begin and its end can have different fields. */
export const orderedResponse = (begin: Field<number>, end: Field<number>, coordinate: Field<number>) =>
  toResponse(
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

/** A percentage that is stored as its distance from 100. */
const fromEnd = converted<number, number>(
  byte,
  (stored) => 100 - stored,
  (value) => 100 - value,
);

const hairTrigger = lossy(
  converted<{ type: number; beginRange: number; endRange: number }, HairTrigger>(
    record({ type: byte, beginRange: byte, endRange: byte }),
    ({ type, ...range }) => ({ enabled: type !== 0, mode: type, ...range }),
    ({ enabled, mode, ...range }) => ({ type: enabled ? mode : 0, ...range }),
  ),
);

/**
 * The settings of a trigger. `hasInvertedEnd` means that the end of the dead zone is stored as its distance from 100.
 */
export const triggerField = ({ hasInvertedEnd = false } = {}) =>
  converted(
    skip(1, record({ hairTrigger, response: response(3, hasInvertedEnd ? fromEnd : byte) })),
    ({ hairTrigger, response }) => ({ hairTrigger, ...response }),
    ({ hairTrigger, deadzone, curve }) => ({ hairTrigger, response: { deadzone, curve } }),
  );
