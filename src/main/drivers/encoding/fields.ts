import { isDeepStrictEqual } from 'node:util';
import { numberToTwoUint8, utf8BytesToStr } from '#common/bytes.ts';
import { deepAssign, isRecord, type PlainRecord } from '#common/plain-data.ts';
import { trim } from '#common/texts.ts';

/**
 * The bytes of a profile as the controller stores them. The array clamps each value to a byte, and makes anything that
 * is no number a 0. So no value can overflow into the next byte.
 */
export type Image = Uint8ClampedArray;

/** A part of an image with its length, and the conversion between its bytes and a value. */
export interface Field<Value> {
  /** In bytes. */
  readonly size: number;
  /**
   * If the field holds several values, their lengths in bytes. Bytes of one value are always sent together, those of
   * different values needn't be.
   */
  readonly parts?: readonly number[];
  /**
   * `write` gets a change as it is, which can leave members out. For all other fields, the change is completed with the
   * stored value first, and only written if that makes a difference.
   */
  readonly takesChanges?: true;
  read(image: Image, at: number): Value;
  write(image: Image, at: number, value: Value): void;
}

export const partsOf = ({ parts, size }: Pick<Field<unknown>, 'parts' | 'size'>): readonly number[] =>
  parts ?? [size];

export const byte: Field<number> = {
  size: 1,
  read: (image, at) => image[at]!,
  write: (image, at, value) => void (image[at] = value),
};

/** A number in two bytes, the high byte first. Writing a number that doesn't fit throws. */
export const word: Field<number> = {
  size: 2,
  read: (image, at) => image[at]! * 256 + image[at + 1]!,
  write(image, at, value) {
    [image[at + 1], image[at]] = numberToTwoUint8(value);
  },
};

const encoder = new TextEncoder();

/** A text in UTF-8. One that is too long is cut after a whole character, and ends with a NUL. */
export const text = (size: number): Field<string> => ({
  size,
  read: (image, at) => trim(utf8BytesToStr(image.subarray(at, at + size))),
  write(image, at, value) {
    const bytes = new Uint8Array(size);
    const isTooLong = encoder.encode(value).length > size;
    encoder.encodeInto(value, bytes.subarray(0, isTooLong ? size - 1 : size));
    image.set(bytes, at);
  },
});

/** The same bytes, but shown as another value. */
export const converted = <Stored, Value>(
  field: Field<Stored>,
  toValue: (stored: Stored) => Value,
  toStored: (value: Value) => Partial<Stored>,
): Field<Value> => ({
  size: field.size,
  parts: field.parts,
  read: (image, at) => toValue(field.read(image, at)),
  write: (image, at, value) => field.write(image, at, toStored(value) as Stored),
});

/** Ignores all changes: the value is only shown on the pages, or set in another way. */
export const readOnly = <Value>(field: Field<Value>): Field<Value> => ({ ...field, write: () => undefined });

/** Pads a field to `size` bytes. The bytes after it have a meaning only for the device, and are never changed. */
export const within = <Value>(size: number, field: Field<Value>): Field<Value> => ({
  ...field,
  size,
  parts: [...partsOf(field), ...Array<number>(size - field.size).fill(1)],
});

/** `count` fields in a row. The last one can differ from the others. */
export const list = <Value>(item: Field<Value>, count: number, last = item): Field<Value[]> => {
  const items = Array.from({ length: count }, (_, index) => (index < count - 1 ? item : last));
  return {
    size: item.size * (count - 1) + last.size,
    read: (image, at) => items.map((field, index) => field.read(image, at + index * item.size)),
    write: (image, at, values) =>
      items.forEach((field, index) => field.write(image, at + index * item.size, values[index]!)),
  };
};

type Members = Record<string, Field<unknown>>;
type ValuesOf<Of extends Members> = {
  [Name in keyof Of]: Of[Name] extends Field<infer Value> ? Value : never;
};

/** Writes a change of one member. Undefined and null leave the stored value as it is. */
function writeChange<Value>(change: Value, field: Field<Value>, image: Image, at: number): void {
  if (change === undefined || change === null) return;
  if (field.takesChanges) return field.write(image, at, change);
  const stored = field.read(image, at);
  const changed = isRecord(stored)
    ? deepAssign(field.read(image, at) as PlainRecord, change as PlainRecord)
    : change;
  if (!isDeepStrictEqual(changed, stored)) field.write(image, at, changed as Value);
}

/**
 * Several fields in a row, read as one record. Only members that get another value are written: the bytes can hold more
 * than the value shows, and that would be lost.
 */
export function record<Of extends Members>(members: Of): Field<ValuesOf<Of>> {
  let size = 0;
  const placedFields = Object.entries(members).map(([name, field]) => {
    const offset = size;
    size += field.size;
    return { name, field, offset };
  });
  return {
    size,
    parts: placedFields.flatMap(({ field }) => partsOf(field)),
    takesChanges: true,
    read(image, at) {
      const values: Record<string, unknown> = {};
      for (const { name, field, offset } of placedFields) values[name] = field.read(image, at + offset);
      return values as ValuesOf<Of>;
    },
    write(image, at, changes) {
      for (const { name, field, offset } of placedFields)
        writeChange(changes[name], field, image, at + offset);
    },
  };
}

/** Members of a record that all have the same kind of field. */
export const each = <const Name extends string, Value>(
  names: readonly Name[],
  field: Field<Value>,
): Record<Name, Field<Value>> =>
  Object.fromEntries(names.map((name) => [name, field])) as Record<Name, Field<Value>>;
