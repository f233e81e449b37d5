import { hexToRgb, rgbToHex } from '#common/colours.ts';
import { deepAssign, isRecord, type PlainRecord } from '#common/plain-data.ts';
import { byte, converted, partsOf, record, type Field } from '../../drivers/encoding/fields.ts';

/** #rrggbb */
export const colour: Field<string> = {
  size: 3,
  read: (image, at) => rgbToHex({ R: image[at]!, G: image[at + 1]!, B: image[at + 2]! }),
  write(image, at, value) {
    const { R, G, B } = hexToRgb(value);
    [image[at], image[at + 1], image[at + 2]] = [R, G, B];
  },
};

export const flag = converted<number, boolean>(
  byte,
  (stored) => (stored & 1) === 1,
  (value) => (value ? 1 : 0),
);

/** A field behind a switch: while that is off, `standIn` is read. Writing switches it on, also with what was read. */
export const switched = <Value>(field: Field<Value>, standIn: (stored: Value) => Value): Field<Value> => {
  const content = record({ field });
  const read: Field<Value>['read'] = (image, at) => {
    const stored = field.read(image, at + 1);
    return image[at] ? stored : standIn(stored);
  };
  return {
    size: 1 + field.size,
    parts: [1, ...partsOf(field)],
    takesChanges: true,
    read,
    write(image, at, changes) {
      const shown = read(image, at);
      image[at] ||= 1;
      const value = isRecord(shown) ? deepAssign(shown, changes as PlainRecord) : changes;
      content.write(image, at + 1, { field: value as Value });
    },
  };
};

/** The same values, grouped in another way. Unlike what is converted, they can come one by one. */
export const regrouped = <Stored, Value>(
  ...way: Parameters<typeof converted<Stored, Value>>
): Field<Value> => ({ ...converted(...way), takesChanges: true });

/** Any edit also brings what is shown in place of something that no page can show. */
export const asShown = <Value extends object>(packet: Field<Value>): Field<Value> => ({
  ...packet,
  write: (image, at, changes) => packet.write(image, at, { ...packet.read(image, at), ...changes }),
});

/** Several fields that only make sense together. */
export const single = <Value>(field: Field<Value>): Field<Value> => ({ ...field, parts: undefined });

/** Takes no room among its neighbours, because its bytes have a fixed place in the image. */
export const elsewhere = <Value>(place: number, field: Field<Value>): Field<Value> => ({
  size: 0,
  parts: [],
  read: (image) => field.read(image, place),
  write: (image, _at, value) => field.write(image, place, value),
});

/** Another view of the bytes just before it. */
export const sameAsBefore = <Value>(field: Field<Value>): Field<Value> => ({
  ...field,
  size: 0,
  parts: [],
  read: (image, at) => field.read(image, at - field.size),
  write: (image, at, value) => field.write(image, at - field.size, value),
});
