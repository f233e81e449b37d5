import type { AdvanceMap, Side, StickProfile } from '#common/records/profile.ts';
import { byte, converted, record, type Field } from '../../drivers/encoding/fields.ts';
import { plainOutput } from '../../drivers/plain-settings.ts';
import { after, isOff, isOn, kept, oneOf } from './fields.ts';
import type { KeyRules } from './keys.ts';
import { response } from './response.ts';
import { wheelField, wheelKeys } from './wheel.ts';

const output = { left: 1, right: 2, wheel: 3, mouse: 4 };
const ownOutput = { Left: output.left, Right: output.right };

/** The record of a stick's way. The builds disagree on how a stick is stored whose corners are not cut off. */
const stickCurve = (points: 3 | 5, raw: Field<boolean>) =>
  after(8, record({ rawEnabled: raw, axisRatio: byte, response: response(points) }));

/** A stick that always acts as itself. */
export const plainStick = (side: Side, points: 3 | 5): Field<StickProfile> =>
  converted(
    stickCurve(points, isOn),
    ({ rawEnabled, axisRatio, response }) => ({
      rawEnabled,
      ...response,
      advanceMap: { ...plainOutput(ownOutput[side]), axisRatio },
    }),
    ({ rawEnabled, deadzone, curve, advanceMap }) => ({
      rawEnabled,
      axisRatio: advanceMap.axisRatio,
      response: { deadzone, curve },
    }),
  );

/** By what is stored for them: itself, the mouse, the wheel, the other stick. */
const outputs = {
  Left: [output.left, output.mouse, output.wheel, output.right],
  Right: [output.right, output.mouse, output.wheel, output.left],
};
/** How far the stick goes before the wheel's keys and those of its outline are pressed. */
const RANGES = [40, 80];
const IN_USE = 1;
/** Where the record tells what the stick acts as. */
const MODE_AT = 5;

type Mapping = Omit<AdvanceMap, 'axisRatio' | 'wheelMapping'>;

const stickMapping = (side: Side): Field<Mapping> => {
  // What the pages don't know is no output for them.
  const output = oneOf(outputs[side], 0);
  return after(
    1,
    kept({
      size: 11,
      read(image, at) {
        const [cross = 0, , , horizontal, vertical, , , mouseDpi = 0] = image.subarray(at, at + 11);
        return {
          outputType: output.read(image, at + MODE_AT),
          reverseHorizontal: horizontal === 1,
          reverseVertical: vertical === 1,
          cross,
          mouseDpi,
        };
      },
      write(image, at, { outputType, reverseHorizontal, reverseVertical, cross, mouseDpi }) {
        const directions = [Number(reverseHorizontal), Number(reverseVertical)];
        output.write(image, at + MODE_AT, outputType);
        image.set([cross, ...RANGES, ...directions], at);
        image.set([IN_USE, mouseDpi, mouseDpi, ...directions], at + MODE_AT + 1);
      },
    }),
  );
};

/** A stick that can act as something else. */
export const mappedStick = (side: Side, rules: KeyRules): Field<StickProfile> =>
  converted(
    record({
      mapping: stickMapping(side),
      way: stickCurve(3, isOff),
      wheelMapping: wheelField(wheelKeys[side], rules),
    }),
    ({ mapping, way: { rawEnabled, axisRatio, response }, wheelMapping }) => ({
      rawEnabled,
      ...response,
      advanceMap: { ...mapping, axisRatio, wheelMapping },
    }),
    ({ rawEnabled, deadzone, curve, advanceMap }) => ({
      mapping: advanceMap,
      way: { rawEnabled, axisRatio: advanceMap.axisRatio, response: { deadzone, curve } },
      wheelMapping: advanceMap.wheelMapping,
    }),
  );
