import { describeMapping } from '#common/key-mapping.ts';
import { converted, record, type Field } from '../../drivers/encoding/fields.ts';
import { kept } from './fields.ts';
import { keyField, type KeyRules } from './keys.ts';

/** The keys that the directions of a stick or the gyro act as, while that is a wheel. */
export interface WheelKeys {
  outline: readonly string[];
  up: readonly string[];
  under: readonly string[];
  left: readonly string[];
  right: readonly string[];
}

const stick = (letter: 'L' | 'R'): WheelKeys => ({
  outline: ['Up', 'Down', 'Left', 'Right'].map((direction) => `Outer${letter}Stick${direction}`),
  up: [`Inner${letter}StickUp`],
  under: [`Inner${letter}StickDown`],
  left: [`Inner${letter}StickLeft`],
  right: [`Inner${letter}StickRight`],
});

export const wheelKeys = {
  Left: stick('L'),
  Right: stick('R'),
  gyro: { outline: [], up: ['GyroUp'], under: ['GyroDown'], left: ['GyroLeft'], right: ['GyroRight'] },
} satisfies Record<string, WheelKeys>;

const directionKey = (own: string, rules: KeyRules): Field<string> =>
  converted(
    keyField(own, rules),
    ({ key }) => key.keyName,
    (target) => ({ key: { turbo: 0, toggleOnPress: false, ...describeMapping([target], undefined, own) } }),
  );

/** Several keys with one target, which is read from the first. */
function direction(names: readonly string[], rules: KeyRules): Field<string> {
  const keys = names.map((name) => directionKey(name, rules));
  const size = keys[0]?.size ?? 0;
  return kept({
    size: size * keys.length,
    read: (image, at) => keys[0]?.read(image, at) ?? '',
    write: (image, at, target) => keys.forEach((key, index) => key.write(image, at + index * size, target)),
  });
}

export const wheelField = ({ outline, up, under, left, right }: WheelKeys, rules: KeyRules) =>
  record({
    outline: direction(outline, rules),
    up: direction(up, rules),
    under: direction(under, rules),
    left: direction(left, rules),
    right: direction(right, rules),
  });
