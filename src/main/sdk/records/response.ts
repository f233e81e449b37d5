import type { Curve, Deadzone, HairTrigger } from '#common/records/profile.ts';
import { byte, converted, list, struct, type Field } from '../../drivers/encoding/fields.ts';
import { afterId, storedAsIndexIn, writeOnlyIfChanged } from './fields.ts';

/** How the travel of a stick, a trigger or the gyro becomes output. */
export interface Response {
  deadzone: Deadzone;
  curve: Curve;
}

/** Converts the numbers of a dead zone and a curve, which a record stores side by side, into a `Response`. */
function asResponse(numbersField: Field<Deadzone & Curve>): Field<Response> {
  return converted(numbersField, {
    toValue: ({ points, type, curvature, ...deadzone }) => ({ deadzone, curve: { type, curvature, points } }),
    toStored: ({ deadzone, curve }) => ({ ...deadzone, ...curve }),
  });
}

/** The type of a curve, from 0 to 3. Old firmware also stores other numbers, which read as 0. */
const curveType = storedAsIndexIn([0, 1, 2, 3]);

interface ResponseOptions {
  pointCount: 3 | 5;
  endField?: Field<number>;
}

/** A response as most records store it. `endField` converts both numbers at the end of the dead zone. */
export function responseField({ pointCount, endField = byte }: ResponseOptions): Field<Response> {
  return asResponse(
    struct({
      beginDeadzone: byte,
      beginAntiDeadzone: byte,
      points: list(struct({ x: byte, y: byte }), pointCount),
      endDeadzone: endField,
      endAntiDeadzone: endField,
      type: curveType,
      curvature: byte,
    }),
  );
}

/** The fields for the numbers at the begin and end of the dead zone, and for a point's x and y. */
interface NumberFields {
  begin: Field<number>;
  end: Field<number>;
  coordinate: Field<number>;
}

/**
 * A response in records with another order than that of `responseField`: the dead zone comes first, and the curve's
 * five points last.
 */
export function responseWithPointsLast({ begin, end, coordinate }: NumberFields): Field<Response> {
  return asResponse(
    struct({
      beginDeadzone: begin,
      endDeadzone: end,
      beginAntiDeadzone: begin,
      endAntiDeadzone: end,
      type: curveType,
      curvature: byte,
      points: list(struct({ x: coordinate, y: coordinate }), 5),
    }),
  );
}

/** A percentage that is stored as its distance from 100. */
const distanceFrom100 = converted<number, number>(byte, {
  toValue: (stored) => 100 - stored,
  toStored: (value) => 100 - value,
});

/** The settings of a hair trigger. The stored `type` is its mode, or 0 while it's off. */
const hairTriggerField = writeOnlyIfChanged(
  converted<{ type: number; beginRange: number; endRange: number }, HairTrigger>(
    struct({ type: byte, beginRange: byte, endRange: byte }),
    {
      toValue: ({ type, ...range }) => ({ enabled: type !== 0, mode: type, ...range }),
      toStored: ({ enabled, mode, ...range }) => ({ type: enabled ? mode : 0, ...range }),
    },
  ),
);

/** The settings of a trigger. With `hasInvertedEnd`, the end of the dead zone is stored as its distance from 100. */
export function triggerField({ hasInvertedEnd = false } = {}) {
  const endField = hasInvertedEnd ? distanceFrom100 : byte;
  const settingsField = struct({
    hairTrigger: hairTriggerField,
    response: responseField({ pointCount: 3, endField }),
  });
  return converted(afterId(settingsField), {
    toValue: ({ hairTrigger, response }) => ({ hairTrigger, ...response }),
    toStored: ({ hairTrigger, deadzone, curve }) => ({ hairTrigger, response: { deadzone, curve } }),
  });
}
