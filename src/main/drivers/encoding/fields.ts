import { isDeepStrictEqual } from 'node:util';
import { numberToTwoUint8, utf8BytesToStr } from '#common/bytes.ts';
import { deepAssign, isRecord, type PlainRecord } from '#common/plain-data.ts';
import { trim } from '#common/texts.ts';

/** Clamps by itself: what is no number becomes 0, and no value can reach into the next byte. */
export type Image = Uint8ClampedArray;

/** A piece of a device's image: its length, and how it becomes a value and back. */
export interface Field<Value> {
  readonly size: number;
  /** The lengths of the values in it, unless it is a single one. A value is sent whole or not at all. */
  readonly parts?: readonly number[];
  /** Gets changes as they are, and finds out by itself what they change. Others only get whole values that are new. */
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

/** The high byte comes first. Throws when the value does not fit. */
export const word: Field<number> = {
  size: 2,
  read: (image, at) => image[at]! * 256 + image[at + 1]!,
  write(image, at, value) {
    [image[at + 1], image[at]] = numberToTwoUint8(value);
  },
};

const encoder = new TextEncoder();

/** A text that is too long ends with its last whole character and a NUL. */
export const text = (size: number): Field<string> => ({
  size,
  read: (image, at) => trim(utf8BytesToStr(image.subarray(at, at + size))),
  write(image, at, value) {
    const bytes = new Uint8Array(size);
    const room = encoder.encode(value).length > size ? size - 1 : size;
    encoder.encodeInto(value, bytes.subarray(0, room));
    image.set(bytes, at);
  },
});

/** The same bytes under another value. */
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

/** Is shown, and never set: it is changed elsewhere, or not at all. */
export const readOnly = <Value>(field: Field<Value>): Field<Value> => ({ ...field, write: () => undefined });

/** Takes `size` bytes, of which those after the field are the device's own. */
export const within = <Value>(size: number, field: Field<Value>): Field<Value> => ({
  ...field,
  size,
  parts: [...partsOf(field), ...Array<number>(size - field.size).fill(1)],
});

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

function bring<Value>(change: Value, field: Field<Value>, image: Image, at: number): void {
  if (change === undefined || change === null) return;
  if (field.takesChanges) return field.write(image, at, change);
  const held = field.read(image, at);
  const value = isRecord(held)
    ? deepAssign(field.read(image, at) as PlainRecord, change as PlainRecord)
    : change;
  if (!isDeepStrictEqual(value, held)) field.write(image, at, value as Value);
}

/**
 * Fields one after the other. What changes leave open stays in the image as it was, and so does what reads the same:
 * the image can be finer than the value.
 */
export function record<Of extends Members>(members: Of): Field<ValuesOf<Of>> {
  let size = 0;
  const places = Object.entries(members).map(([name, field]) => {
    const offset = size;
    size += field.size;
    return { name, field, offset };
  });
  return {
    size,
    parts: places.flatMap(({ field }) => partsOf(field)),
    takesChanges: true,
    read(image, at) {
      const values: Record<string, unknown> = {};
      for (const { name, field, offset } of places) values[name] = field.read(image, at + offset);
      return values as ValuesOf<Of>;
    },
    write(image, at, changes) {
      for (const { name, field, offset } of places) bring(changes[name], field, image, at + offset);
    },
  };
}

/** The same field under several names. */
export const each = <const Name extends string, Value>(
  names: readonly Name[],
  field: Field<Value>,
): Record<Name, Field<Value>> =>
  Object.fromEntries(names.map((name) => [name, field])) as Record<Name, Field<Value>>;
