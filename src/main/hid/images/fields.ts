import { hexToRgb, rgbToHex } from '#common/colours.ts';
import { deepAssign, isRecord, type PlainRecord } from '#common/plain-data.ts';
import {
  byte,
  converted,
  record,
  valueSizesOf,
  type Conversion,
  type Field,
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

/** A boolean in the lowest bit of a byte. */
export const flag = converted<number, boolean>(byte, {
  toValue: (stored) => (stored & 1) === 1,
  toStored: (value) => (value ? 1 : 0),
});

/**
 * A field after a byte that switches it on or off. While it is off, `defaultFor` provides the value that is read. Any
 * change switches it on and stores the whole value: the change, and the rest as it was read.
 */
export const switchable = <Value>(
  field: Field<Value>,
  defaultFor: (stored: Value) => Value,
): Field<Value> => {
  // As a member of a record, the field is only written where its value changes.
  const content = record({ field });
  const read: Field<Value>['read'] = (bytes, offset) => {
    const isOn = Boolean(bytes[offset]);
    const stored = field.read(bytes, offset + 1);
    return isOn ? stored : defaultFor(stored);
  };
  return {
    size: 1 + field.size,
    valueSizes: [1, ...valueSizesOf(field)],
    acceptsPartialChanges: true,
    read,
    write(bytes, offset, changes) {
      const valueBefore = read(bytes, offset);
      const value = isRecord(valueBefore) ? deepAssign(valueBefore, changes as PlainRecord) : changes;
      bytes[offset] ||= 1;
      content.write(bytes, offset + 1, { field: value as Value });
    },
  };
};

/** Groups the members of a stored record in another way. Unlike with `converted`, changes can leave members out. */
export const regrouped = <Stored, Value>(
  field: Field<Stored>,
  conversion: Conversion<Stored, Value>,
): Field<Value> => ({ ...converted(field, conversion), acceptsPartialChanges: true });

/**
 * Completes any change with all other values as they are shown. Some stored values can't be shown, so the pages get a
 * substitute for them. That has to be stored as well, or the controller would do something else than the pages show.
 */
export const writeWhole = <Value extends object>(field: Field<Value>): Field<Value> => ({
  ...field,
  write(bytes, offset, changes) {
    const shown = field.read(bytes, offset);
    field.write(bytes, offset, { ...shown, ...changes });
  },
});

/** Makes one value of a field whose parts only make sense together: its bytes are sent all at once or not at all. */
export const sentWhole = <Value>(field: Field<Value>): Field<Value> => ({ ...field, valueSizes: undefined });

/** A field that is always at the same offset of the image. It takes no room in the record that it is a member of. */
export const atFixedOffset = <Value>(fixedOffset: number, field: Field<Value>): Field<Value> => ({
  size: 0,
  valueSizes: [],
  read: (bytes) => field.read(bytes, fixedOffset),
  write: (bytes, _offset, value) => field.write(bytes, fixedOffset, value),
});

/** A second field for the bytes of the member before it, which has the same size. It takes no room of its own. */
export const overPreviousField = <Value>(field: Field<Value>): Field<Value> => ({
  ...field,
  size: 0,
  valueSizes: [],
  read: (bytes, offset) => field.read(bytes, offset - field.size),
  write: (bytes, offset, value) => field.write(bytes, offset - field.size, value),
});
