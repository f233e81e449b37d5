import type { CodeTable } from '../../drivers/encoding/code-table.ts';
import { byte, converted, each, record } from '../../drivers/encoding/fields.ts';
import { plainOutput } from '../../drivers/plain-settings.ts';
import { afterPrefix, flag, indexIn, keyName, writeOnlyIfChanged } from './fields.ts';
import type { KeyRules } from './keys.ts';
import { orderedResponse, response } from './response.ts';
import { wheelField, wheelKeys } from './wheel.ts';

/** The controller stores one sensitivity for each direction, but the pages only set both at once. */
const sensitivity = writeOnlyIfChanged(
  converted(record(each(['stickSensitivityX', 'stickSensitivityY'], byte)), {
    toValue: (stored) => stored,
    toStored: ({ stickSensitivityX }) => ({ stickSensitivityX, stickSensitivityY: stickSensitivityX }),
  }),
);

/** All settings of the gyro, for controllers where it has a single use. */
export function singleMotion(rules: KeyRules) {
  const records = record({
    curve: afterPrefix(7, record({ axisRatio: byte, response: response(3) })),
    mapping: record({
      ...each(['cross', 'outputTriggerRange', 'outputType', 'mappingType', 'orientation'], byte),
      triggerKey: keyName(rules.macro.codes),
      activateBehavior: byte,
      sensitivity,
      ...each(['reverseHorizontal', 'reverseVertical'], flag),
    }),
    wheelMapping: wheelField(wheelKeys.gyro, rules),
  });
  return converted(records, {
    toValue: ({ curve: { axisRatio, response }, mapping, wheelMapping }) => {
      const { cross, outputType, sensitivity, reverseHorizontal, reverseVertical, ...activation } = mapping;
      const output = { cross, outputType, ...sensitivity, reverseHorizontal, reverseVertical };
      return { ...activation, ...response, advanceMap: { ...output, axisRatio, wheelMapping } };
    },
    toStored: ({ deadzone, curve, advanceMap, ...activation }) => ({
      curve: { axisRatio: advanceMap.axisRatio, response: { deadzone, curve } },
      mapping: { ...activation, ...advanceMap, sensitivity: advanceMap },
      wheelMapping: advanceMap.wheelMapping,
    }),
  });
}

/** The settings of one use of the gyro, for controllers where it has two and can't act as a wheel. */
export function plainMotion(codes: CodeTable) {
  const settings = record({
    activation: record({ activateBehavior: byte, triggerKey: keyName(codes), orientation: byte }),
    output: record({ outputType: indexIn([1, 2, 4], 0), mouseDpi: byte, axisRatio: byte }),
    response: orderedResponse(byte, byte, byte),
    reversed: record(each(['reverseHorizontal', 'reverseHorizontal_Yaw', 'reverseVertical'], flag)),
  });
  return converted(afterPrefix(1, settings), {
    toValue: ({ activation, output, response, reversed }) => ({
      ...activation,
      ...response,
      advanceMap: { ...plainOutput(output.outputType), ...output, ...reversed },
    }),
    toStored: ({ deadzone, curve, advanceMap, ...activation }) => ({
      activation,
      output: advanceMap,
      response: { deadzone, curve },
      reversed: advanceMap,
    }),
  });
}
