import { hexToRgb, rgbToHex } from '#common/colours.ts';
import { deepAssign, isRecord, type PlainRecord } from '#common/plain-data.ts';
import { byte, converted, partsOf, record, type Field } from '../../drivers/encoding/fields.ts';

/** A colour as #rrggbb, stored in three bytes. */
export const colour: Field<string> = {
  size: 3,
  read: (image, at) => rgbToHex({ R: image[at]!, G: image[at + 1]!, B: image[at + 2]! }),
  write(image, at, value) {
    const { R, G, B } = hexToRgb(value);
    [image[at], image[at + 1], image[at + 2]] = [R, G, B];
  },
};

/** A boolean in the lowest bit of a byte. */
export const flag = converted<number, boolean>(
  byte,
  (stored) => (stored & 1) === 1,
  (value) => (value ? 1 : 0),
);

/**
 * A field after a byte that switches it on or off. While it is off, `defaultFor` provides the value that is read. Any
 * change switches it on and stores the whole value: the change, and the rest as it was read.
 */
export const switched = <Value>(field: Field<Value>, defaultFor: (stored: Value) => Value): Field<Value> => {
  const content = record({ field });
  const read: Field<Value>['read'] = (image, at) => {
    const stored = field.read(image, at + 1);
    return image[at] ? stored : defaultFor(stored);
  };
  return {
    size: 1 + field.size,
    parts: [1, ...partsOf(field)],
    takesChanges: true,
    read,
    write(image, at, changes) {
      const valueBefore = read(image, at);
      image[at] ||= 1;
      const value = isRecord(valueBefore) ? deepAssign(valueBefore, changes as PlainRecord) : changes;
      content.write(image, at + 1, { field: value as Value });
    },
  };
};

/** Groups the members of a stored record in another way. Unlike with `converted`, changes can leave members out. */
export const regrouped = <Stored, Value>(
  ...conversion: Parameters<typeof converted<Stored, Value>>
): Field<Value> => ({ ...converted(...conversion), takesChanges: true });

/**
 * Stores everything that is shown along with any change. Some values can't be shown, so the pages get a substitute for
 * them. That has to be stored as well, or the controller would do something else than the pages show.
 */
export const asShown = <Value extends object>(field: Field<Value>): Field<Value> => ({
  ...field,
  write: (image, at, changes) => field.write(image, at, { ...field.read(image, at), ...changes }),
});

/** Makes one value of a field whose parts only make sense together: it is sent whole or not at all. */
export const single = <Value>(field: Field<Value>): Field<Value> => ({ ...field, parts: undefined });

/** A field at a fixed offset of the image. It takes no room in the record that it is a member of. */
export const elsewhere = <Value>(offset: number, field: Field<Value>): Field<Value> => ({
  size: 0,
  parts: [],
  read: (image) => field.read(image, offset),
  write: (image, _at, value) => field.write(image, offset, value),
});

/** A second field for the bytes of the member before it. It takes no room of its own. */
export const sameAsBefore = <Value>(field: Field<Value>): Field<Value> => ({
  ...field,
  size: 0,
  parts: [],
  read: (image, at) => field.read(image, at - field.size),
  write: (image, at, value) => field.write(image, at - field.size, value),
});
