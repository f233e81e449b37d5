import { isDeepStrictEqual } from 'node:util';
import { numberToTwoUint8, utf8BytesToStr } from '#common/bytes.ts';
import { deepAssign, isRecord, type PlainRecord } from '#common/plain-data.ts';
import { trim } from '#common/texts.ts';

/**
 * The bytes of a profile as the controller stores them. The array clamps each value to a byte, and makes anything that
 * is no number a 0. So no value can overflow into the next byte.
 */
export type StoredBytes = Uint8ClampedArray;

/** Reads a value from `size` bytes that begin at an offset, and writes it there. */
export interface Field<Value> {
  /** In bytes. */
  readonly size: number;
  /**
   * If the field holds several values, their sizes in bytes. Bytes of one value are always sent together, those of
   * different values needn't be.
   */
  readonly valueSizes?: readonly number[];
  /**
   * `write` gets a change as it is, which can leave members out. For all other fields, the change is completed with the
   * stored value first, and only written if that makes a difference.
   */
  readonly acceptsPartialChanges?: true;
  read(bytes: StoredBytes, offset: number): Value;
  write(bytes: StoredBytes, offset: number, value: Value): void;
}

/** The sizes of a field's values. Without a list of them, the whole field is one value. */
export const valueSizesOf = ({
  valueSizes,
  size,
}: Pick<Field<unknown>, 'valueSizes' | 'size'>): readonly number[] => valueSizes ?? [size];

/** A number from 0 to 255. */
export const byte: Field<number> = {
  size: 1,
  read: (bytes, offset) => bytes[offset]!,
  write(bytes, offset, value) {
    bytes[offset] = value;
  },
};

/** Two bytes, the high one first: [0x12, 0x34] is 0x1234. Writing a number that doesn't fit throws. */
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

/**
 * A text in UTF-8, filled up with NULs to `size` bytes. One that is too long is cut after a whole character, and ends
 * with a NUL.
 */
export const text = (size: number): Field<string> => ({
  size,
  read: (bytes, offset) => trim(utf8BytesToStr(bytes.subarray(offset, offset + size))),
  write(bytes, offset, value) {
    const isTooLong = encoder.encode(value).length > size;
    const encodedText = new Uint8Array(size);
    encoder.encodeInto(value, isTooLong ? encodedText.subarray(0, size - 1) : encodedText);
    bytes.set(encodedText, offset);
  },
});

export interface Conversion<Stored, Value> {
  toValue: (stored: Stored) => Value;
  /** Can leave out members of a stored record, which then stay as they are. */
  toStored: (value: Value) => Partial<Stored>;
}

/** The same bytes as those of `field`, but with another value: converted after reading, and back before writing. */
export const converted = <Stored, Value>(
  field: Field<Stored>,
  { toValue, toStored }: Conversion<Stored, Value>,
): Field<Value> => ({
  size: field.size,
  valueSizes: field.valueSizes,
  read: (bytes, offset) => toValue(field.read(bytes, offset)),
  write: (bytes, offset, value) => field.write(bytes, offset, toStored(value) as Stored),
});

/** Ignores all changes: the value is only shown on the pages, or set in another way. */
export const readOnly = <Value>(field: Field<Value>): Field<Value> => ({ ...field, write: () => undefined });

/** Pads a field to `size` bytes. The bytes after it have a meaning only for the device, and are never changed. */
export const paddedTo = <Value>(size: number, field: Field<Value>): Field<Value> => {
  const paddingSizes = Array<number>(size - field.size).fill(1);
  return { ...field, size, valueSizes: [...valueSizesOf(field), ...paddingSizes] };
};

/** A list of `count` values, one after the other. The last one can have another field than the rest. */
export const list = <Value>(item: Field<Value>, count: number, lastItem = item): Field<Value[]> => {
  const items = Array.from({ length: count }, (_, index) => (index < count - 1 ? item : lastItem));
  return {
    size: item.size * (count - 1) + lastItem.size,
    read: (bytes, offset) => items.map((field, index) => field.read(bytes, offset + index * item.size)),
    write: (bytes, offset, values) =>
      items.forEach((field, index) => field.write(bytes, offset + index * item.size, values[index]!)),
  };
};

type Members = Record<string, Field<unknown>>;
type ValuesOf<Of extends Members> = {
  [Name in keyof Of]: Of[Name] extends Field<infer Value> ? Value : never;
};

/** Writes the change of a record's member, if it makes a difference. Undefined and null stand for no change. */
function writeChange<Value>(field: Field<Value>, bytes: StoredBytes, offset: number, change: Value): void {
  if (change === undefined || change === null) return;
  if (field.acceptsPartialChanges) return field.write(bytes, offset, change);
  const storedValue = field.read(bytes, offset);
  let newValue: Value = change;
  if (isRecord(storedValue)) {
    // Read once more, as `deepAssign` changes the record that it gets.
    const completeValue = field.read(bytes, offset) as PlainRecord;
    newValue = deepAssign(completeValue, change as PlainRecord) as Value;
  }
  if (!isDeepStrictEqual(newValue, storedValue)) field.write(bytes, offset, newValue);
}

/**
 * Several fields one after the other, read as an object: `record({ x: byte, y: byte })` reads [1, 2] as { x: 1, y: 2 }.
 * Only members that get another value are written, as their bytes can hold more than the value shows.
 */
export function record<Of extends Members>(fields: Of): Field<ValuesOf<Of>> {
  let size = 0;
  const members = Object.entries(fields).map(([name, field]) => {
    const start = size;
    size += field.size;
    return { name, field, start };
  });
  return {
    size,
    valueSizes: members.flatMap(({ field }) => valueSizesOf(field)),
    acceptsPartialChanges: true,
    read(bytes, offset) {
      const values: Record<string, unknown> = {};
      for (const { name, field, start } of members) values[name] = field.read(bytes, offset + start);
      return values as ValuesOf<Of>;
    },
    write(bytes, offset, changes) {
      for (const { name, field, start } of members) writeChange(field, bytes, offset + start, changes[name]);
    },
  };
}

/** Members of a record that all have the same field: `each(['x', 'y'], byte)` is { x: byte, y: byte }. */
export const each = <const Name extends string, Value>(
  names: readonly Name[],
  field: Field<Value>,
): Record<Name, Field<Value>> =>
  Object.fromEntries(names.map((name) => [name, field])) as Record<Name, Field<Value>>;
