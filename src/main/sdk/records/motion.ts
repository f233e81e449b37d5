import type { CodeTable } from '../../drivers/encoding/code-table.ts';
import { byte, converted, sameFieldFor, struct } from '../../drivers/encoding/fields.ts';
import { defaultAdvanceMap } from '../../drivers/plain-settings.ts';
import { afterId, afterPrefix, flag, storedAsIndexIn, keyNameField, writeOnlyIfChanged } from './fields.ts';
import type { KeyRules } from './keys.ts';
import { responseField, responseWithPointsLast } from './response.ts';
import { outputTypes } from './sticks.ts';
import { wheelDirections, wheelField } from './wheel.ts';

/** The controller has separate horizontal and vertical sensitivities, but the pages set only one for both. */
const sensitivityField = writeOnlyIfChanged(
  converted(struct(sameFieldFor(['stickSensitivityX', 'stickSensitivityY'], byte)), {
    toValue: (stored) => stored,
    toStored: ({ stickSensitivityX }) => ({ stickSensitivityX, stickSensitivityY: stickSensitivityX }),
  }),
);

/** The gyro's response. The record begins with 7 bytes that the program doesn't use. */
const curveField = afterPrefix(7, struct({ axisRatio: byte, response: responseField({ pointCount: 3 }) }));

/** The gyro's output, and when the gyro is active. */
const outputField = (codes: CodeTable) =>
  struct({
    ...sameFieldFor(['cross', 'outputTriggerRange', 'outputType', 'mappingType', 'orientation'], byte),
    triggerKey: keyNameField(codes),
    activateBehavior: byte,
    sensitivity: sensitivityField,
    ...sameFieldFor(['reverseHorizontal', 'reverseVertical'], flag),
  });

/**
 * The settings of a gyro that has no separate ones for aiming and tilting. Expects the bytes of several records, in the
 * order of `recordFields`.
 */
export function gyroField(rules: KeyRules) {
  const recordFields = struct({
    curveRecord: curveField,
    outputRecord: outputField(rules.macro.codes),
    wheelMapping: wheelField(wheelDirections.gyro, rules),
  });
  // `activation` is the part of `outputRecord` that tells when the gyro is active. The rest belongs in `advanceMap`.
  return converted(recordFields, {
    toValue: ({ curveRecord: { axisRatio, response }, outputRecord, wheelMapping }) => {
      const { cross, outputType, sensitivity, reverseHorizontal, reverseVertical, ...activation } =
        outputRecord;
      return {
        ...activation,
        ...response,
        advanceMap: {
          cross,
          outputType,
          ...sensitivity,
          reverseHorizontal,
          reverseVertical,
          axisRatio,
          wheelMapping,
        },
      };
    },
    toStored: ({ deadzone, curve, advanceMap, ...activation }) => {
      const { axisRatio, wheelMapping, stickSensitivityX, stickSensitivityY, ...otherOutput } = advanceMap;
      const sensitivity = { stickSensitivityX, stickSensitivityY };
      return {
        curveRecord: { axisRatio, response: { deadzone, curve } },
        outputRecord: { ...activation, ...otherOutput, sensitivity },
        wheelMapping,
      };
    },
  });
}

/** What the gyro can control. The controller stores the index in this list, so 0 is the left stick. */
const storedOutputTypes = [outputTypes.leftStick, outputTypes.rightStick, outputTypes.mouse];

/** The settings for aiming or tilting, for controllers whose gyro can control a stick or the mouse, but no wheel. */
export function gyroUseField(codes: CodeTable) {
  // The members are in the order in which the record stores them.
  const settingsField = struct({
    activateBehavior: byte,
    triggerKey: keyNameField(codes),
    orientation: byte,
    outputType: storedAsIndexIn(storedOutputTypes, { defaultValue: outputTypes.none }),
    mouseDpi: byte,
    axisRatio: byte,
    response: responseWithPointsLast({ begin: byte, end: byte, coordinate: byte }),
    ...sameFieldFor(['reverseHorizontal', 'reverseHorizontal_Yaw', 'reverseVertical'], flag),
  });
  return converted(afterId(settingsField), {
    toValue: ({ activateBehavior, triggerKey, orientation, response, ...output }) => ({
      activateBehavior,
      triggerKey,
      orientation,
      ...response,
      advanceMap: { ...defaultAdvanceMap(output.outputType), ...output },
    }),
    // `advanceMap` also has settings for a wheel, which the record doesn't store.
    toStored: ({ deadzone, curve, advanceMap, ...activation }) => ({
      ...advanceMap,
      ...activation,
      response: { deadzone, curve },
    }),
  });
}
