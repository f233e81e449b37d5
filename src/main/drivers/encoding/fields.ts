import { isDeepStrictEqual } from 'node:util';
import { numberToTwoUint8, utf8BytesToStr } from '#common/bytes.ts';
import { deepAssign, isPlainObject, type PlainObject } from '#common/plain-data.ts';
import { trim } from '#common/texts.ts';

/** The stored bytes. Anything that isn't a number becomes 0, and numbers are limited to the range from 0 to 255. */
export type StoredBytes = Uint8ClampedArray;

/** Converts the `size` bytes that begin at `offset` into a value, and back. */
export interface Field<Value> {
  readonly size: number;
  /** The sizes of the field's values, if there are several. The controller gets each value whole or not at all. */
  readonly valueSizes?: readonly number[];
  /** True if `write` accepts an object that lacks some members, and keeps their bytes. Other fields need them all. */
  readonly acceptsPartialChanges?: true;
  read(bytes: StoredBytes, offset: number): Value;
  write(bytes: StoredBytes, offset: number, value: Value): void;
}

/** Returns the sizes of a field's values. A field without a list of sizes is a single value. */
export const valueSizesOf = (field: Pick<Field<unknown>, 'valueSizes' | 'size'>): readonly number[] =>
  field.valueSizes ?? [field.size];

export const byte: Field<number> = {
  size: 1,
  read: (bytes, offset) => bytes[offset]!,
  write(bytes, offset, value) {
    bytes[offset] = value;
  },
};

/** A number in two bytes, the high one first: [0x12, 0x34] is 0x1234. Writing a number that doesn't fit throws. */
export const bigEndianWord: Field<number> = {
  size: 2,
  read: (bytes, offset) => bytes[offset]! * 256 + bytes[offset + 1]!,
  write(bytes, offset, value) {
    const [low, high] = numberToTwoUint8(value);
    bytes[offset] = high;
    bytes[offset + 1] = low;
  },
};

const encoder = new TextEncoder();

/** A text in UTF-8. The bytes after its end are NULs. */
export const text = (size: number): Field<string> => ({
  size,
  read: (bytes, offset) => trim(utf8BytesToStr(bytes.subarray(offset, offset + size))),
  write(bytes, offset, value) {
    const mustBeCut = encoder.encode(value).length > size;
    // A text can fill all bytes of the field. But a text that is too long is cut, and ends with a NUL.
    const maxTextSize = mustBeCut ? size - 1 : size;
    const zeroPaddedText = new Uint8Array(size);
    // `encodeInto` leaves out a character of which only a part fits.
    encoder.encodeInto(value, zeroPaddedText.subarray(0, maxTextSize));
    bytes.set(zeroPaddedText, offset);
  },
});

export interface Conversion<Stored, Value> {
  toValue: (stored: Stored) => Value;
  /** For a struct, the result can lack some members. Their bytes then stay as they are. */
  toStored: (value: Value) => Partial<Stored>;
}

/**
 * Returns a field with the same bytes as `field`, but another value, such as a level instead of per cent. It accepts no
 * partial changes, as `toStored` can need all members.
 */
export const converted = <Stored, Value>(
  field: Field<Stored>,
  { toValue, toStored }: Conversion<Stored, Value>,
): Field<Value> => ({
  size: field.size,
  valueSizes: field.valueSizes,
  read: (bytes, offset) => toValue(field.read(bytes, offset)),
  write: (bytes, offset, value) => field.write(bytes, offset, toStored(value) as Stored),
});

/** Returns a field that is never written, for values that the program only shows, or sets in another way. */
export const readOnly = <Value>(field: Field<Value>): Field<Value> => ({ ...field, write: () => undefined });

/** Makes a field `size` bytes long. The bytes that are added at its end are neither read nor written. */
export const paddedTo = <Value>(size: number, field: Field<Value>): Field<Value> => {
  // Each added byte can belong to another field, so it can be sent without the others.
  const paddingSizes = Array<number>(size - field.size).fill(1);
  return { ...field, size, valueSizes: [...valueSizesOf(field), ...paddingSizes] };
};

/** A list of `count` items. The last one can have another size, such as a macro step without a delay. */
export const list = <Value>(item: Field<Value>, count: number, lastItem = item): Field<Value[]> => {
  const fields = Array.from({ length: count }, (_, index) => (index < count - 1 ? item : lastItem));
  const startOf = (index: number): number => index * item.size;
  return {
    // There are no `valueSizes`, as the controller always has to get the whole list.
    size: startOf(count - 1) + lastItem.size,
    read: (bytes, offset) => fields.map((field, index) => field.read(bytes, offset + startOf(index))),
    // If there are too few values, the remaining fields get undefined.
    write: (bytes, offset, values) =>
      fields.forEach((field, index) => field.write(bytes, offset + startOf(index), values[index]!)),
  };
};

type FieldsByName = Record<string, Field<unknown>>;
type ValuesOf<Fields extends FieldsByName> = {
  [Name in keyof Fields]: Fields[Name] extends Field<infer Value> ? Value : never;
};

/** Writes a value, unless the bytes already stand for it: they could become others with the same meaning. */
function writeChange<Value>(field: Field<Value>, bytes: StoredBytes, offset: number, change: Value): void {
  const hasChange = change !== undefined && change !== null;
  if (!hasChange) return;
  // Such a field, usually a struct, compares each of its members itself.
  if (field.acceptsPartialChanges) return field.write(bytes, offset, change);
  const storedValue = field.read(bytes, offset);
  // If the value is an object, the change can lack some members. These keep their stored values.
  const newValue = isPlainObject(storedValue)
    ? (deepAssign(structuredClone(storedValue), change as PlainObject) as Value)
    : change;
  const isSame = isDeepStrictEqual(newValue, storedValue);
  if (!isSame) field.write(bytes, offset, newValue);
}

/**
 * A field that consists of several others, one after the other: `struct({ x: byte, y: byte })` reads [1, 2] as { x: 1,
 * y: 2 }. If a written object lacks members, their bytes stay as they are.
 */
export function struct<Fields extends FieldsByName>(fields: Fields): Field<ValuesOf<Fields>> {
  const members: { name: string; field: Field<unknown>; start: number }[] = [];
  let size = 0;
  for (const [name, field] of Object.entries(fields)) {
    members.push({ name, field, start: size });
    size += field.size;
  }
  return {
    size,
    valueSizes: members.flatMap(({ field }) => valueSizesOf(field)),
    acceptsPartialChanges: true,
    read(bytes, offset) {
      const values: Record<string, unknown> = {};
      for (const { name, field, start } of members) values[name] = field.read(bytes, offset + start);
      return values as ValuesOf<Fields>;
    },
    write(bytes, offset, changes) {
      for (const { name, field, start } of members) writeChange(field, bytes, offset + start, changes[name]);
    },
  };
}

/** Returns the same field under several names: `sameFieldFor(['x', 'y'], byte)` is { x: byte, y: byte }. */
export const sameFieldFor = <const Name extends string, Value>(
  names: readonly Name[],
  field: Field<Value>,
): Record<Name, Field<Value>> =>
  Object.fromEntries(names.map((name) => [name, field])) as Record<Name, Field<Value>>;
