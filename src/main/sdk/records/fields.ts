import { isDeepStrictEqual } from 'node:util';
import { numberToTwoUint8 } from '#common/bytes.ts';
import type { CodeTable } from '../../drivers/encoding/code-table.ts';
import { byte, converted, record, type Field, type Image } from '../../drivers/encoding/fields.ts';
import { log } from '../../support/log.ts';

/** A field that begins after so many bytes. These are no settings, but identify the record. */
export const skip = <Value>(byteCount: number, field: Field<Value>): Field<Value> => ({
  size: byteCount + field.size,
  read: (image, at) => field.read(image, at + byteCount),
  write: (image, at, value) => field.write(image, at + byteCount, value),
});

/**
 * For a field whose bytes can hold more than its value shows. Writing the value that was read changes no byte: the
 * bytes are only replaced if the new value would be stored otherwise than the old one.
 */
export const lossy = <Value>(field: Field<Value>): Field<Value> => ({
  ...field,
  write(image, at, value) {
    const bytesOf = (valueToStore: Value): Uint8ClampedArray => {
      const copy = image.slice(at, at + field.size);
      field.write(copy, 0, valueToStore);
      return copy;
    };
    const bytes = bytesOf(value);
    if (!isDeepStrictEqual(bytes, bytesOf(field.read(image, at)))) image.set(bytes, at);
  },
});

/** Older values are forgotten. */
const MAX_REMEMBERED = 100;

/**
 * For a field that stores different values as the same bytes, such as all hues of a colour without saturation. As
 * long as the record holds the bytes of a value that was written, that value is read again.
 */
export function remembered<Value>(field: Field<Value>): Field<Value> {
  const valuesByBytes = new Map<string, Value>();
  const bytesAt = (image: Image, at: number): string => image.subarray(at, at + field.size).join();
  return {
    ...field,
    read(image, at) {
      const value = valuesByBytes.get(bytesAt(image, at));
      return value === undefined ? field.read(image, at) : structuredClone(value);
    },
    write(image, at, value) {
      field.write(image, at, value);
      const bytes = bytesAt(image, at);
      // Deleted first, so that the newest value is the last one in the map.
      valuesByBytes.delete(bytes);
      valuesByBytes.set(bytes, structuredClone(value));
      if (valuesByBytes.size > MAX_REMEMBERED) valuesByBytes.delete(valuesByBytes.keys().next().value!);
    },
  };
}

export const littleEndianWord: Field<number> = {
  size: 2,
  read: (image, at) => image[at]! + 256 * image[at + 1]!,
  write: (image, at, value) => image.set(numberToTwoUint8(value), at),
};

/** 0 is false. Any other byte is true, and stays as it is until false is written. */
export const flag = lossy(converted<number, boolean>(byte, Boolean, Number));
/** 0 is true. Any other byte is false, and stays as it is until true is written. */
export const invertedFlag = lossy(
  converted<number, boolean>(
    byte,
    (stored) => stored === 0,
    (value) => (value ? 0 : 1),
  ),
);

/**
 * Stores the index of a value in this list. An index without a value reads as `defaultValue`, and stays in the record
 * until another value is written.
 */
export const indexIn = (values: readonly number[], defaultValue = values[0]!): Field<number> => ({
  size: 1,
  read: (image, at) => values[image[at]!] ?? defaultValue,
  write(image, at, value) {
    if (value !== (values[image[at]!] ?? defaultValue))
      image[at] = Math.max(values.indexOf(values.includes(value) ? value : defaultValue), 0);
  },
});

/** In whole degrees. Fractions are cut off. */
const hue = converted<number, number>(
  littleEndianWord,
  (stored) => stored,
  (value) => Math.trunc(value),
);
export const colour = record({ h: hue, s: byte, v: byte });

/** Returns undefined for a key that the controller doesn't know, and logs its name. */
export function codeOf({ code }: CodeTable, name: string): number | undefined {
  const known = code(name);
  if (known === undefined && name && name !== 'NC') log.warn('key without a code left out', name);
  return known;
}

/** A key that the controller doesn't know is stored as no key. If there is no code for that, the old key stays. */
export const keyName = (table: CodeTable): Field<string> =>
  lossy({
    size: 1,
    read: (image, at) => table.name(image[at]!) ?? 'NC',
    write: (image, at, value) => void (image[at] = codeOf(table, value) ?? table.code('NC') ?? image[at]!),
  });
