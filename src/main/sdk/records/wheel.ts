import { describeMapping } from '#common/key-mapping.ts';
import { converted, record, type Field } from '../../drivers/encoding/fields.ts';
import { lossy } from './fields.ts';
import { keyField, type KeyRules } from './keys.ts';

/**
 * A stick or the gyro can act as a "wheel", whose directions press keys. Each direction is stored like a key of the
 * controller. These are their names.
 */
export interface WheelKeys {
  /** Pressed at the outer edge. */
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

/** The key that a direction presses. It's stored as the mapping of the direction's own key. */
const directionKey = (name: string, rules: KeyRules): Field<string> =>
  converted(
    keyField(name, rules),
    ({ key }) => key.keyName,
    (target) => ({ key: { turbo: 0, toggleOnPress: false, ...describeMapping([target], undefined, name) } }),
  );

/** Several of these keys with the same target. It's read from the first. */
function direction(names: readonly string[], rules: KeyRules): Field<string> {
  const keys = names.map((name) => directionKey(name, rules));
  const size = keys[0]?.size ?? 0;
  return lossy({
    size: size * keys.length,
    read: (image, at) => keys[0]?.read(image, at) ?? '',
    write: (image, at, target) => keys.forEach((key, index) => key.write(image, at + index * size, target)),
  });
}

/** What the directions press, in the order in which their records follow each other. */
export const wheelField = ({ outline, up, under, left, right }: WheelKeys, rules: KeyRules) =>
  record({
    outline: direction(outline, rules),
    up: direction(up, rules),
    under: direction(under, rules),
    left: direction(left, rules),
    right: direction(right, rules),
  });
