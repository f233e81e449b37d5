import type { AdvanceMap, Side, StickProfile } from '#common/records/profile.ts';
import { byte, converted, sameFieldFor, struct, type Field } from '../../drivers/encoding/fields.ts';
import { defaultAdvanceMap } from '../../drivers/plain-settings.ts';
import { afterId, afterPrefix, flag, storedAsIndexIn, invertedFlag, writeOnlyIfChanged } from './fields.ts';
import type { KeyRules } from './keys.ts';
import { responseField } from './response.ts';
import { wheelDirections, wheelField } from './wheel.ts';

/** What a stick or the gyro controls, as profiles store it. */
export const outputTypes = { none: 0, leftStick: 1, rightStick: 2, wheel: 3, mouse: 4 };
const ownOutputType = { Left: outputTypes.leftStick, Right: outputTypes.rightStick };

/** The record of a stick's curve begins with the stick's code, and 7 bytes that the program doesn't use. */
const CURVE_PREFIX_SIZE = 8;

interface CurveOptions {
  pointCount: 3 | 5;
  /** Whether the corners of the stick's range aren't cut off. The two builds store opposite bytes for this. */
  rawEnabled: Field<boolean>;
}

function stickCurveField({ pointCount, rawEnabled }: CurveOptions) {
  const settingsField = struct({ rawEnabled, axisRatio: byte, response: responseField({ pointCount }) });
  return afterPrefix(CURVE_PREFIX_SIZE, settingsField);
}

/**
 * The settings of a stick that can't control the mouse, a wheel or the other stick. Most of its output (`advanceMap`)
 * isn't stored, and reads as the defaults.
 */
export function plainStickField(side: Side, { pointCount }: { pointCount: 3 | 5 }): Field<StickProfile> {
  return converted(stickCurveField({ pointCount, rawEnabled: flag }), {
    toValue: ({ rawEnabled, axisRatio, response }) => ({
      rawEnabled,
      ...response,
      advanceMap: { ...defaultAdvanceMap(ownOutputType[side]), axisRatio },
    }),
    toStored: ({ rawEnabled, deadzone, curve, advanceMap }) => ({
      rawEnabled,
      axisRatio: advanceMap.axisRatio,
      response: { deadzone, curve },
    }),
  });
}

/** What a stick can control. The controller stores the index in this list, so 0 is the stick itself. */
const storedOutputTypes = {
  Left: [outputTypes.leftStick, outputTypes.mouse, outputTypes.wheel, outputTypes.rightStick],
  Right: [outputTypes.rightStick, outputTypes.mouse, outputTypes.wheel, outputTypes.leftStick],
};
/** How far a stick must be moved until its wheel presses the key of a direction, or the key of the outer edge. */
const DIRECTION_RANGE = 40;
const EDGE_RANGE = 80;

type StickOutput = Omit<AdvanceMap, 'axisRatio' | 'wheelMapping'>;

/**
 * A stick's output. The controller has separate reversals and speeds for the mouse, but the pages don't. So some values
 * are stored twice.
 */
function stickOutputField(side: Side): Field<StickOutput> {
  const settings = struct({
    ...sameFieldFor(['cross', 'directionRange', 'edgeRange', 'isReversedX', 'isReversedY'], byte),
    outputType: storedAsIndexIn(storedOutputTypes[side], { defaultValue: outputTypes.none }),
    ...sameFieldFor(['isInUse', 'mouseDpiX', 'mouseDpiY', 'isMouseReversedX', 'isMouseReversedY'], byte),
  });
  const mapping = converted(settings, {
    // Of a value that is stored twice, only the first copy is read.
    toValue: ({ outputType, isReversedX, isReversedY, cross, mouseDpiX }) => ({
      outputType,
      reverseHorizontal: isReversedX === 1,
      reverseVertical: isReversedY === 1,
      cross,
      mouseDpi: mouseDpiX,
    }),
    toStored: ({ outputType, reverseHorizontal, reverseVertical, cross, mouseDpi }: StickOutput) => ({
      cross,
      directionRange: DIRECTION_RANGE,
      edgeRange: EDGE_RANGE,
      isReversedX: Number(reverseHorizontal),
      isReversedY: Number(reverseVertical),
      outputType,
      isInUse: 1,
      mouseDpiX: mouseDpi,
      mouseDpiY: mouseDpi,
      isMouseReversedX: Number(reverseHorizontal),
      isMouseReversedY: Number(reverseVertical),
    }),
  });
  // While the values from the pages stay the same, the controller also keeps the values that the pages don't have.
  return afterId(writeOnlyIfChanged(mapping));
}

/**
 * The settings of a stick that can also control the other stick, the mouse or a wheel. Expects the bytes of several
 * records, in the order of `recordFields`.
 */
export function mappableStickField(side: Side, rules: KeyRules): Field<StickProfile> {
  const recordFields = struct({
    outputRecord: stickOutputField(side),
    curveRecord: stickCurveField({ pointCount: 3, rawEnabled: invertedFlag }),
    wheelMapping: wheelField(wheelDirections[side], rules),
  });
  return converted(recordFields, {
    toValue: ({ outputRecord, curveRecord: { rawEnabled, axisRatio, response }, wheelMapping }) => ({
      rawEnabled,
      ...response,
      advanceMap: { ...outputRecord, axisRatio, wheelMapping },
    }),
    toStored: ({ rawEnabled, deadzone, curve, advanceMap }) => ({
      // `outputRecord` stores only the members of `advanceMap` that it knows.
      outputRecord: advanceMap,
      curveRecord: { rawEnabled, axisRatio: advanceMap.axisRatio, response: { deadzone, curve } },
      wheelMapping: advanceMap.wheelMapping,
    }),
  });
}
