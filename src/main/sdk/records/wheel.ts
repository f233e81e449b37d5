import { describeMapping } from '#common/key-mapping.ts';
import { converted, struct, type Field } from '../../drivers/encoding/fields.ts';
import { writeOnlyIfChanged } from './fields.ts';
import { keyField, type KeyRules } from './keys.ts';

/** The controller's names for the directions of a wheel. Each is stored like a key that is mapped to another key. */
export interface WheelDirections {
  /** The directions of the outer edge of a stick. The gyro has none. */
  outline: readonly string[];
  up: readonly string[];
  under: readonly string[];
  left: readonly string[];
  right: readonly string[];
}

/** Returns the directions of a stick's wheel. The outer edge has four, although the pages set only one key for it. */
const directionsOf = (stick: 'LStick' | 'RStick'): WheelDirections => ({
  outline: [`Outer${stick}Up`, `Outer${stick}Down`, `Outer${stick}Left`, `Outer${stick}Right`],
  up: [`Inner${stick}Up`],
  under: [`Inner${stick}Down`],
  left: [`Inner${stick}Left`],
  right: [`Inner${stick}Right`],
});

export const wheelDirections = {
  Left: directionsOf('LStick'),
  Right: directionsOf('RStick'),
  gyro: { outline: [], up: ['GyroUp'], under: ['GyroDown'], left: ['GyroLeft'], right: ['GyroRight'] },
} satisfies Record<string, WheelDirections>;

const membersInOrder = ['outline', 'up', 'under', 'left', 'right'] as const;

/** Returns the names of all directions, in the order in which `wheelField` expects their records. */
export function directionsInOrder(directions: WheelDirections): string[] {
  return membersInOrder.flatMap((member) => directions[member]);
}

function pressedKeyField(direction: string, rules: KeyRules): Field<string> {
  return converted(keyField(direction, rules), {
    toValue: ({ key }) => key.keyName,
    toStored: (pressedKey) => ({ key: { turbo: 0, toggleOnPress: false, ...describeMapping([pressedKey]) } }),
  });
}

/**
 * The key that a wheel presses in all these directions: a single one, or those of its outer edge. Each direction has a
 * record, and all get the same key. It's read from the first one.
 */
function sharedKeyField(directions: readonly string[], rules: KeyRules): Field<string> {
  const fields = directions.map((direction) => pressedKeyField(direction, rules));
  const [firstField] = fields;
  // The gyro's wheel has no outer edge, and so no directions and no records for it.
  if (!firstField) return { size: 0, read: () => '', write: () => undefined };
  const recordSize = firstField.size;
  return writeOnlyIfChanged({
    size: recordSize * fields.length,
    read: (bytes, offset) => firstField.read(bytes, offset),
    write: (bytes, offset, pressedKey) =>
      fields.forEach((field, index) => field.write(bytes, offset + index * recordSize, pressedKey)),
  });
}

/** Converts the keys that a wheel presses, one for each direction and one for the outer edge. */
export function wheelField(directions: WheelDirections, rules: KeyRules) {
  const fields = membersInOrder.map((member) => [member, sharedKeyField(directions[member], rules)] as const);
  return struct(Object.fromEntries(fields) as Record<keyof WheelDirections, Field<string>>);
}
