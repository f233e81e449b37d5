import type { Curve, Deadzone, HairTrigger } from '#common/records/profile.ts';
import { byte, converted, list, record, type Field } from '../../drivers/encoding/fields.ts';
import { afterPrefix, indexIn, writeOnlyIfChanged } from './fields.ts';

/** How a movement becomes output: the dead zone, and the curve within it. */
export interface Response {
  deadzone: Deadzone;
  curve: Curve;
}

type StoredResponse = Deadzone & Curve;

/** Splits the values of a stored response into dead zone and curve. */
const splitResponse = (field: Field<StoredResponse>): Field<Response> =>
  converted(field, {
    toValue: ({ points, type, curvature, ...deadzone }) => ({ deadzone, curve: { type, curvature, points } }),
    toStored: ({ deadzone, curve }) => ({ ...deadzone, ...curve }),
  });

/** The pages know four types of curves. Old firmware also stores other numbers, which read as the first type. */
const curveType = indexIn([0, 1, 2, 3]);

/**
 * A response that is stored with the curve's points between the begin of the dead zone and its end. `end` is the field
 * for the end of input and output.
 */
export const response = (pointCount: 3 | 5, end = byte): Field<Response> =>
  splitResponse(
    record({
      beginDeadzone: byte,
      beginAntiDeadzone: byte,
      points: list(record({ x: byte, y: byte }), pointCount),
      endDeadzone: end,
      endAntiDeadzone: end,
      type: curveType,
      curvature: byte,
    }),
  );

/**
 * A response that is stored with the whole dead zone before the curve. `begin` and `end` are the fields for the limits
 * of the dead zone, `coordinate` is that for x and y of the curve's points.
 */
export const orderedResponse = (begin: Field<number>, end: Field<number>, coordinate: Field<number>) =>
  splitResponse(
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
const distanceFrom100 = converted<number, number>(byte, {
  toValue: (stored) => 100 - stored,
  toStored: (value) => 100 - value,
});

/** The hair trigger of a trigger. Its stored type is the mode, or 0 while it's off. */
const hairTrigger = writeOnlyIfChanged(
  converted<{ type: number; beginRange: number; endRange: number }, HairTrigger>(
    record({ type: byte, beginRange: byte, endRange: byte }),
    {
      toValue: ({ type, ...range }) => ({ enabled: type !== 0, mode: type, ...range }),
      toStored: ({ enabled, mode, ...range }) => ({ type: enabled ? mode : 0, ...range }),
    },
  ),
);

/**
 * The settings of a trigger. `hasInvertedEnd` means that the end of the dead zone is stored as its distance from 100.
 */
export function triggerField({ hasInvertedEnd = false } = {}) {
  const end = hasInvertedEnd ? distanceFrom100 : byte;
  return converted(afterPrefix(1, record({ hairTrigger, response: response(3, end) })), {
    toValue: ({ hairTrigger, response }) => ({ hairTrigger, ...response }),
    toStored: ({ hairTrigger, deadzone, curve }) => ({ hairTrigger, response: { deadzone, curve } }),
  });
}
