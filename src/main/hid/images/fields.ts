import { isDeepStrictEqual } from 'node:util';
import { hexToRgb, rgbToHex } from '#common/colours.ts';
import { deepAssign, isPlainObject, type PlainObject } from '#common/plain-data.ts';
import {
  byte,
  converted,
  valueSizesOf,
  type Conversion,
  type Field,
  type StoredBytes,
} from '../../drivers/encoding/fields.ts';

/** A colour as #rrggbb, stored in three bytes: red, green and blue. */
export const colour: Field<string> = {
  size: 3,
  read: (bytes, offset) => rgbToHex({ R: bytes[offset]!, G: bytes[offset + 1]!, B: bytes[offset + 2]! }),
  write(bytes, offset, value) {
    const { R, G, B } = hexToRgb(value);
    bytes[offset] = R;
    bytes[offset + 1] = G;
    bytes[offset + 2] = B;
  },
};

/** A boolean, stored in the lowest bit of a byte. */
export const flag = converted<number, boolean>(byte, {
  toValue: (stored) => (stored & 1) === 1,
  toStored: (value) => (value ? 1 : 0),
});

const SWITCH_SIZE = 1;

/**
 * Adds a switch to a setting, in the byte before it. While the switch is 0, the setting is off, and reads as a default.
 * Any change switches the setting on.
 */
export const switchable = <Value>(
  field: Field<Value>,
  defaultFor: (stored: Value) => Value,
): Field<Value> => {
  const isOn = (bytes: StoredBytes, offset: number): boolean => bytes[offset] !== 0;
  const readStored = (bytes: StoredBytes, offset: number): Value => field.read(bytes, offset + SWITCH_SIZE);
  const readShown = (bytes: StoredBytes, offset: number): Value => {
    const stored = readStored(bytes, offset);
    return isOn(bytes, offset) ? stored : defaultFor(stored);
  };
  return {
    size: SWITCH_SIZE + field.size,
    valueSizes: [SWITCH_SIZE, ...valueSizesOf(field)],
    acceptsPartialChanges: true,
    read: readShown,
    write(bytes, offset, changes) {
      // What the changes leave out is stored as the pages showed it. That's read before the setting is switched on.
      const shown = readShown(bytes, offset);
      const newValue = isPlainObject(shown)
        ? (deepAssign(structuredClone(shown), changes as PlainObject) as Value)
        : changes;
      if (!isOn(bytes, offset)) bytes[offset] = 1;
      // A value that is stored already isn't written again, as its bytes can hold more than the value shows.
      const isStored = isDeepStrictEqual(newValue, readStored(bytes, offset));
      if (!isStored) field.write(bytes, offset + SWITCH_SIZE, newValue);
    },
  };
};

/** Makes structs write a field with every change that includes it, even if the value seems to be stored already. */
export const alwaysWritten = <Value>(field: Field<Value>): Field<Value> => ({
  ...field,
  // Otherwise, structs only write values that differ from the stored ones.
  acceptsPartialChanges: true,
});

/** Like `converted`, but a change can leave settings out. Those keep their stored values. */
export const regrouped = <Stored, Value>(
  field: Field<Stored>,
  conversion: Conversion<Stored, Value>,
): Field<Value> => ({ ...converted(field, conversion), acceptsPartialChanges: true });

/**
 * Makes every change of a field also store its other settings as the pages show them. Pages can't show every stored
 * value, so the controller would otherwise act differently from what the player sees.
 */
export const storedAsShown = <Value extends object>(field: Field<Value>): Field<Value> => ({
  ...field,
  write(bytes, offset, changes) {
    const shown = field.read(bytes, offset);
    field.write(bytes, offset, { ...shown, ...changes });
  },
});

/** Makes the program send all bytes of a field if one of them changes, as they only make sense together. */
export const sentWhole = <Value>(field: Field<Value>): Field<Value> => ({
  ...field,
  valueSizes: [field.size],
});

/** Lets a field of a struct use bytes elsewhere in the image, at `fixedOffset`. So it takes no room in the struct. */
export const atFixedOffset = <Value>(fixedOffset: number, field: Field<Value>): Field<Value> => ({
  size: 0,
  valueSizes: [],
  read: (bytes) => field.read(bytes, fixedOffset),
  write: (bytes, _offset, value) => field.write(bytes, fixedOffset, value),
});

/** Lets a field of a struct share the bytes of the field before it. Both must have the same size. */
export const inPreviousField = <Value>(field: Field<Value>): Field<Value> => ({
  ...field,
  size: 0,
  valueSizes: [],
  read: (bytes, offset) => field.read(bytes, offset - field.size),
  write: (bytes, offset, value) => field.write(bytes, offset - field.size, value),
});
