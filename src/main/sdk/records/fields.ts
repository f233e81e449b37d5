import { isDeepStrictEqual } from 'node:util';
import { numberToTwoUint8 } from '#common/bytes.ts';
import type { CodeTable } from '../../drivers/encoding/code-table.ts';
import { byte, converted, record, type Field, type Image } from '../../drivers/encoding/fields.ts';
import { log } from '../../support/log.ts';

/** Comes after so many bytes that are no setting, but tell what the record is for. */
export const after = <Value>(gap: number, field: Field<Value>): Field<Value> => ({
  size: gap + field.size,
  read: (image, at) => field.read(image, at + gap),
  write: (image, at, value) => field.write(image, at + gap, value),
});

/**
 * For a record that tells less than it holds: when the new value would be stored as the old one is, all bytes
 * stay, so that reading a setting never changes it.
 */
export const kept = <Value>(field: Field<Value>): Field<Value> => ({
  ...field,
  write(image, at, value) {
    const stored = (one: Value): Uint8ClampedArray => {
      const copy = image.slice(at, at + field.size);
      field.write(copy, 0, one);
      return copy;
    };
    const bytes = stored(value);
    if (!isDeepStrictEqual(bytes, stored(field.read(image, at)))) image.set(bytes, at);
  },
});

/** The values that were set last. */
const MOST_REMEMBERED = 100;

/**
 * For values that can become the same bytes, as colours without saturation do. One that was set is read again as long
 * as the record holds what it became.
 */
export function remembered<Value>(field: Field<Value>): Field<Value> {
  const set = new Map<string, Value>();
  const bytesAt = (image: Image, at: number): string => image.subarray(at, at + field.size).join();
  return {
    ...field,
    read(image, at) {
      const value = set.get(bytesAt(image, at));
      return value === undefined ? field.read(image, at) : structuredClone(value);
    },
    write(image, at, value) {
      field.write(image, at, value);
      const bytes = bytesAt(image, at);
      set.delete(bytes);
      set.set(bytes, structuredClone(value));
      if (set.size > MOST_REMEMBERED) set.delete(set.keys().next().value!);
    },
  };
}

/** The low byte comes first. */
export const lowWord: Field<number> = {
  size: 2,
  read: (image, at) => image[at]! + 256 * image[at + 1]!,
  write: (image, at, value) => image.set(numberToTwoUint8(value), at),
};

/** Off is 0; whatever else is on stays as it is. */
export const isOn = kept(converted<number, boolean>(byte, Boolean, Number));
export const isOff = kept(
  converted<number, boolean>(
    byte,
    (stored) => stored === 0,
    (value) => (value ? 0 : 1),
  ),
);

/**
 * The place in the list is what the controller stores. What it doesn't list reads as the usual value, and stays until
 * another one is set.
 */
export const oneOf = (values: readonly number[], usual = values[0]!): Field<number> => ({
  size: 1,
  read: (image, at) => values[image[at]!] ?? usual,
  write(image, at, value) {
    if (value !== (values[image[at]!] ?? usual))
      image[at] = Math.max(values.indexOf(values.includes(value) ? value : usual), 0);
  },
});

/** Hues are cut to whole degrees. */
const hue = converted<number, number>(
  lowWord,
  (stored) => stored,
  (value) => Math.trunc(value),
);
export const colour = record({ h: hue, s: byte, v: byte });

/** Undefined, and a line in the log, for a key that the controller doesn't know. */
export function codeOf({ code }: CodeTable, name: string): number | undefined {
  const known = code(name);
  if (known === undefined && name && name !== 'NC') log.warn('key without a code left out', name);
  return known;
}

/** A key that the controller doesn't know is none; where it has no code for that, the old key stays. */
export const keyName = (table: CodeTable): Field<string> =>
  kept({
    size: 1,
    read: (image, at) => table.name(image[at]!) ?? 'NC',
    write: (image, at, value) => void (image[at] = codeOf(table, value) ?? table.code('NC') ?? image[at]!),
  });
