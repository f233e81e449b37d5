import type { AdvanceMap, Side, StickProfile } from '#common/records/profile.ts';
import { byte, converted, list, record, type Field } from '../../drivers/encoding/fields.ts';
import { plainOutput } from '../../drivers/plain-settings.ts';
import { afterPrefix, flag, indexIn, invertedFlag, writeOnlyIfChanged } from './fields.ts';
import type { KeyRules } from './keys.ts';
import { response } from './response.ts';
import { wheelField, wheelKeys } from './wheel.ts';

/** What a stick can act as, by the numbers in a profile. */
const outputTypes = { left: 1, right: 2, wheel: 3, mouse: 4 };
const ownOutputType = { Left: outputTypes.left, Right: outputTypes.right };

/**
 * The record with a stick's curve. `rawEnabled` means that the corners of the stick's range are not cut off. The two
 * builds store opposite values for it.
 */
const stickCurve = (pointCount: 3 | 5, rawEnabled: Field<boolean>) =>
  afterPrefix(8, record({ rawEnabled, axisRatio: byte, response: response(pointCount) }));

/** A stick that always acts as itself. */
export const plainStick = (side: Side, pointCount: 3 | 5): Field<StickProfile> =>
  converted(stickCurve(pointCount, flag), {
    toValue: ({ rawEnabled, axisRatio, response }) => ({
      rawEnabled,
      ...response,
      advanceMap: { ...plainOutput(ownOutputType[side]), axisRatio },
    }),
    toStored: ({ rawEnabled, deadzone, curve, advanceMap }) => ({
      rawEnabled,
      axisRatio: advanceMap.axisRatio,
      response: { deadzone, curve },
    }),
  });

/** The controller stores an index in these lists: 0 is the stick itself, 1 the mouse, 2 the wheel, 3 the other one. */
const outputTypesBySide = {
  Left: [outputTypes.left, outputTypes.mouse, outputTypes.wheel, outputTypes.right],
  Right: [outputTypes.right, outputTypes.mouse, outputTypes.wheel, outputTypes.left],
};
/** How far the stick must be moved until a wheel presses the key of a direction, and that of its outer edge. */
const WHEEL_RANGES = [40, 80];

type Mapping = Omit<AdvanceMap, 'axisRatio' | 'wheelMapping'>;

/** What a stick acts as, with the settings for that. Some of them are stored twice, always with the same value. */
function stickMapping(side: Side): Field<Mapping> {
  const settings = record({
    cross: byte,
    wheelRanges: list(byte, 2),
    reversed: list(byte, 2),
    // An unknown number reads as 0, which means no output.
    outputType: indexIn(outputTypesBySide[side], 0),
    isInUse: byte,
    mouseDpi: list(byte, 2),
    reversedCopy: list(byte, 2),
  });
  const mapping = converted(settings, {
    toValue: ({ cross, reversed: [horizontal, vertical], outputType, mouseDpi: [mouseDpi = 0] }) => ({
      outputType,
      reverseHorizontal: horizontal === 1,
      reverseVertical: vertical === 1,
      cross,
      mouseDpi,
    }),
    toStored({ outputType, reverseHorizontal, reverseVertical, cross, mouseDpi }: Mapping) {
      const reversed = [Number(reverseHorizontal), Number(reverseVertical)];
      return {
        cross,
        wheelRanges: WHEEL_RANGES,
        reversed,
        outputType,
        isInUse: 1,
        mouseDpi: [mouseDpi, mouseDpi],
        reversedCopy: reversed,
      };
    },
  });
  return afterPrefix(1, writeOnlyIfChanged(mapping));
}

/** A stick that can also act as the other stick, the mouse or a wheel. */
export function mappedStick(side: Side, rules: KeyRules): Field<StickProfile> {
  const records = record({
    mapping: stickMapping(side),
    curve: stickCurve(3, invertedFlag),
    wheelMapping: wheelField(wheelKeys[side], rules),
  });
  return converted(records, {
    toValue: ({ mapping, curve: { rawEnabled, axisRatio, response }, wheelMapping }) => ({
      rawEnabled,
      ...response,
      advanceMap: { ...mapping, axisRatio, wheelMapping },
    }),
    toStored: ({ rawEnabled, deadzone, curve, advanceMap }) => ({
      mapping: advanceMap,
      curve: { rawEnabled, axisRatio: advanceMap.axisRatio, response: { deadzone, curve } },
      wheelMapping: advanceMap.wheelMapping,
    }),
  });
}
