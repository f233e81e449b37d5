import type { CodeTable } from '../../drivers/encoding/code-table.ts';
import { byte, converted, each, record } from '../../drivers/encoding/fields.ts';
import { plainOutput } from '../../drivers/plain-settings.ts';
import { after, isOn, keyName, kept, oneOf } from './fields.ts';
import type { KeyRules } from './keys.ts';
import { orderedResponse, response } from './response.ts';
import { wheelField, wheelKeys } from './wheel.ts';

/** The controller has one for each direction, but the pages set both at once. */
const sensitivity = kept(
  converted(
    record(each(['stickSensitivityX', 'stickSensitivityY'], byte)),
    (stored) => stored,
    ({ stickSensitivityX }) => ({ stickSensitivityX, stickSensitivityY: stickSensitivityX }),
  ),
);

/** A gyro that can be used in one way. */
export const singleMotion = (rules: KeyRules) =>
  converted(
    record({
      way: after(7, record({ axisRatio: byte, response: response(3) })),
      mapping: record({
        ...each(['cross', 'outputTriggerRange', 'outputType', 'mappingType', 'orientation'], byte),
        triggerKey: keyName(rules.macro.codes),
        activateBehavior: byte,
        sensitivity,
        ...each(['reverseHorizontal', 'reverseVertical'], isOn),
      }),
      wheelMapping: wheelField(wheelKeys.gyro, rules),
    }),
    ({ way: { axisRatio, response }, mapping, wheelMapping }) => {
      const { cross, outputType, sensitivity, reverseHorizontal, reverseVertical, ...use } = mapping;
      const output = { cross, outputType, ...sensitivity, reverseHorizontal, reverseVertical };
      return { ...use, ...response, advanceMap: { ...output, axisRatio, wheelMapping } };
    },
    ({ deadzone, curve, advanceMap, ...use }) => ({
      way: { axisRatio: advanceMap.axisRatio, response: { deadzone, curve } },
      mapping: { ...use, ...advanceMap, sensitivity: advanceMap },
      wheelMapping: advanceMap.wheelMapping,
    }),
  );

/** One of the two ways to use a gyro that is never a wheel. */
export const plainMotion = (codes: CodeTable) =>
  converted(
    after(
      1,
      record({
        use: record({ activateBehavior: byte, triggerKey: keyName(codes), orientation: byte }),
        output: record({ outputType: oneOf([1, 2, 4], 0), mouseDpi: byte, axisRatio: byte }),
        response: orderedResponse(byte, byte, byte),
        reversed: record(each(['reverseHorizontal', 'reverseHorizontal_Yaw', 'reverseVertical'], isOn)),
      }),
    ),
    ({ use, output, response, reversed }) => ({
      ...use,
      ...response,
      advanceMap: { ...plainOutput(output.outputType), ...output, ...reversed },
    }),
    ({ deadzone, curve, advanceMap, ...use }) => ({
      use,
      output: advanceMap,
      response: { deadzone, curve },
      reversed: advanceMap,
    }),
  );
