import type { CodeTable } from '../../drivers/encoding/code-table.ts';
import { byte, converted, each, record } from '../../drivers/encoding/fields.ts';
import { plainOutput } from '../../drivers/plain-settings.ts';
import { flag, indexIn, keyName, lossy, skip } from './fields.ts';
import type { KeyRules } from './keys.ts';
import { orderedResponse, response } from './response.ts';
import { wheelField, wheelKeys } from './wheel.ts';

/** The controller stores one sensitivity for each direction, but the pages only set both at once. */
const sensitivity = lossy(
  converted(
    record(each(['stickSensitivityX', 'stickSensitivityY'], byte)),
    (stored) => stored,
    ({ stickSensitivityX }) => ({ stickSensitivityX, stickSensitivityY: stickSensitivityX }),
  ),
);

/** For controllers with a single use of the gyro. */
export const singleMotion = (rules: KeyRules) =>
  converted(
    record({
      curve: skip(7, record({ axisRatio: byte, response: response(3) })),
      mapping: record({
        ...each(['cross', 'outputTriggerRange', 'outputType', 'mappingType', 'orientation'], byte),
        triggerKey: keyName(rules.macro.codes),
        activateBehavior: byte,
        sensitivity,
        ...each(['reverseHorizontal', 'reverseVertical'], flag),
      }),
      wheelMapping: wheelField(wheelKeys.gyro, rules),
    }),
    ({ curve: { axisRatio, response }, mapping, wheelMapping }) => {
      const { cross, outputType, sensitivity, reverseHorizontal, reverseVertical, ...activation } = mapping;
      const output = { cross, outputType, ...sensitivity, reverseHorizontal, reverseVertical };
      return { ...activation, ...response, advanceMap: { ...output, axisRatio, wheelMapping } };
    },
    ({ deadzone, curve, advanceMap, ...activation }) => ({
      curve: { axisRatio: advanceMap.axisRatio, response: { deadzone, curve } },
      mapping: { ...activation, ...advanceMap, sensitivity: advanceMap },
      wheelMapping: advanceMap.wheelMapping,
    }),
  );

/** One of the two uses of a gyro that can't act as a wheel. */
export const plainMotion = (codes: CodeTable) =>
  converted(
    skip(
      1,
      record({
        activation: record({ activateBehavior: byte, triggerKey: keyName(codes), orientation: byte }),
        output: record({ outputType: indexIn([1, 2, 4], 0), mouseDpi: byte, axisRatio: byte }),
        response: orderedResponse(byte, byte, byte),
        reversed: record(each(['reverseHorizontal', 'reverseHorizontal_Yaw', 'reverseVertical'], flag)),
      }),
    ),
    ({ activation, output, response, reversed }) => ({
      ...activation,
      ...response,
      advanceMap: { ...plainOutput(output.outputType), ...output, ...reversed },
    }),
    ({ deadzone, curve, advanceMap, ...activation }) => ({
      activation,
      output: advanceMap,
      response: { deadzone, curve },
      reversed: advanceMap,
    }),
  );
