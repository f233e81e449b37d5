import { describeMapping } from '#common/key-mapping.ts';
import { converted, record, type Field } from '../../drivers/encoding/fields.ts';
import { writeOnlyIfChanged } from './fields.ts';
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

/** The directions of a stick. Its outer edge has four keys, which always have the same target. */
const stickKeys = (letter: 'L' | 'R'): WheelKeys => ({
  outline: ['Up', 'Down', 'Left', 'Right'].map((direction) => `Outer${letter}Stick${direction}`),
  up: [`Inner${letter}StickUp`],
  under: [`Inner${letter}StickDown`],
  left: [`Inner${letter}StickLeft`],
  right: [`Inner${letter}StickRight`],
});

export const wheelKeys = {
  Left: stickKeys('L'),
  Right: stickKeys('R'),
  gyro: { outline: [], up: ['GyroUp'], under: ['GyroDown'], left: ['GyroLeft'], right: ['GyroRight'] },
} satisfies Record<string, WheelKeys>;

/** The name of the key that a direction presses. It's stored as the mapping of the direction's own key, `name`. */
const targetField = (name: string, rules: KeyRules): Field<string> =>
  converted(keyField(name, rules), {
    toValue: ({ key }) => key.keyName,
    toStored: (target) => {
      const mapping = describeMapping([target], undefined, name);
      return { key: { turbo: 0, toggleOnPress: false, ...mapping } };
    },
  });

/** The name of the key that several directions press. It's stored for each of them, and read from the first. */
function sharedTargetField(names: readonly string[], rules: KeyRules): Field<string> {
  const targets = names.map((name) => targetField(name, rules));
  const size = targets[0]?.size ?? 0;
  return writeOnlyIfChanged({
    size: size * targets.length,
    read: (bytes, offset) => targets[0]?.read(bytes, offset) ?? '',
    write: (bytes, offset, keyName) =>
      targets.forEach((target, index) => target.write(bytes, offset + index * size, keyName)),
  });
}

/** The names of the keys that a wheel's directions press, in the order of the directions' records. */
export const wheelField = ({ outline, up, under, left, right }: WheelKeys, rules: KeyRules) =>
  record({
    outline: sharedTargetField(outline, rules),
    up: sharedTargetField(up, rules),
    under: sharedTargetField(under, rules),
    left: sharedTargetField(left, rules),
    right: sharedTargetField(right, rules),
  });
