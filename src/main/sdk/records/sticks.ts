import type { AdvanceMap, Side, StickProfile } from '#common/records/profile.ts';
import { byte, converted, record, type Field } from '../../drivers/encoding/fields.ts';
import { plainOutput } from '../../drivers/plain-settings.ts';
import { flag, indexIn, invertedFlag, lossy, skip } from './fields.ts';
import type { KeyRules } from './keys.ts';
import { response } from './response.ts';
import { wheelField, wheelKeys } from './wheel.ts';

/** The numbers that the pages have for what a stick can act as. */
const outputTypes = { left: 1, right: 2, wheel: 3, mouse: 4 };
const ownOutputType = { Left: outputTypes.left, Right: outputTypes.right };

/**
 * The record with a stick's curve. `rawEnabled` means that the corners of the stick's range are not cut off. The two
 * builds store opposite values for it.
 */
const stickCurve = (points: 3 | 5, rawEnabled: Field<boolean>) =>
  skip(8, record({ rawEnabled, axisRatio: byte, response: response(points) }));

/** A stick that always acts as itself. */
export const plainStick = (side: Side, points: 3 | 5): Field<StickProfile> =>
  converted(
    stickCurve(points, flag),
    ({ rawEnabled, axisRatio, response }) => ({
      rawEnabled,
      ...response,
      advanceMap: { ...plainOutput(ownOutputType[side]), axisRatio },
    }),
    ({ rawEnabled, deadzone, curve, advanceMap }) => ({
      rawEnabled,
      axisRatio: advanceMap.axisRatio,
      response: { deadzone, curve },
    }),
  );

/** In the order of the stored numbers: the stick itself, the mouse, the wheel, the other stick. */
const outputTypesBySide = {
  Left: [outputTypes.left, outputTypes.mouse, outputTypes.wheel, outputTypes.right],
  Right: [outputTypes.right, outputTypes.mouse, outputTypes.wheel, outputTypes.left],
};
/** How far the stick must be moved until a wheel presses the key of a direction, and that of its outer edge. */
const WHEEL_RANGES = [40, 80];
const IN_USE = 1;
/** The byte with the output type. */
const OUTPUT_TYPE_AT = 5;

type Mapping = Omit<AdvanceMap, 'axisRatio' | 'wheelMapping'>;

const stickMapping = (side: Side): Field<Mapping> => {
  // An unknown number reads as 0, which means no output.
  const outputTypeField = indexIn(outputTypesBySide[side], 0);
  return skip(
    1,
    lossy({
      size: 11,
      read(image, at) {
        const [cross = 0, , , horizontal, vertical, , , mouseDpi = 0] = image.subarray(at, at + 11);
        return {
          outputType: outputTypeField.read(image, at + OUTPUT_TYPE_AT),
          reverseHorizontal: horizontal === 1,
          reverseVertical: vertical === 1,
          cross,
          mouseDpi,
        };
      },
      write(image, at, { outputType, reverseHorizontal, reverseVertical, cross, mouseDpi }) {
        const directions = [Number(reverseHorizontal), Number(reverseVertical)];
        outputTypeField.write(image, at + OUTPUT_TYPE_AT, outputType);
        image.set([cross, ...WHEEL_RANGES, ...directions], at);
        image.set([IN_USE, mouseDpi, mouseDpi, ...directions], at + OUTPUT_TYPE_AT + 1);
      },
    }),
  );
};

/** A stick that can also act as the other stick, the mouse or a wheel. */
export const mappedStick = (side: Side, rules: KeyRules): Field<StickProfile> =>
  converted(
    record({
      mapping: stickMapping(side),
      curve: stickCurve(3, invertedFlag),
      wheelMapping: wheelField(wheelKeys[side], rules),
    }),
    ({ mapping, curve: { rawEnabled, axisRatio, response }, wheelMapping }) => ({
      rawEnabled,
      ...response,
      advanceMap: { ...mapping, axisRatio, wheelMapping },
    }),
    ({ rawEnabled, deadzone, curve, advanceMap }) => ({
      mapping: advanceMap,
      curve: { rawEnabled, axisRatio: advanceMap.axisRatio, response: { deadzone, curve } },
      wheelMapping: advanceMap.wheelMapping,
    }),
  );
