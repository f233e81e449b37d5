import { isDeepStrictEqual } from 'node:util';
import { numberToTwoUint8 } from '#common/bytes.ts';
import type { CodeTable } from '../../drivers/encoding/code-table.ts';
import { byte, converted, record, type Field, type StoredBytes } from '../../drivers/encoding/fields.ts';
import { log } from '../../support/log.ts';

/** A field after `prefixSize` bytes that are no settings, but identify the record. They are never changed. */
export const afterPrefix = <Value>(prefixSize: number, field: Field<Value>): Field<Value> => ({
  size: prefixSize + field.size,
  read: (bytes, offset) => field.read(bytes, offset + prefixSize),
  write: (bytes, offset, value) => field.write(bytes, offset + prefixSize, value),
});

/**
 * For a field whose bytes can hold more than its value shows. Writing the value that was read changes no byte: the
 * bytes are only replaced if the new value would be stored otherwise than the old one.
 */
export const writeOnlyIfChanged = <Value>(field: Field<Value>): Field<Value> => ({
  ...field,
  write(bytes, offset, newValue) {
    const bytesFor = (value: Value): StoredBytes => {
      const copy = bytes.slice(offset, offset + field.size);
      field.write(copy, 0, value);
      return copy;
    };
    const newBytes = bytesFor(newValue);
    const oldValue = field.read(bytes, offset);
    if (!isDeepStrictEqual(newBytes, bytesFor(oldValue))) bytes.set(newBytes, offset);
  },
});

/** How many values `remembered` keeps. Older ones are forgotten. */
const MAX_REMEMBERED = 100;

/**
 * For a field that stores different values as the same bytes, such as all hues of a colour without saturation. As
 * long as the record holds the bytes of a value that was written, that value is read again.
 */
export function remembered<Value>(field: Field<Value>): Field<Value> {
  const valuesByBytes = new Map<string, Value>();
  const keyOf = (bytes: StoredBytes, offset: number): string =>
    bytes.subarray(offset, offset + field.size).join();
  return {
    ...field,
    read(bytes, offset) {
      const writtenValue = valuesByBytes.get(keyOf(bytes, offset));
      return writtenValue === undefined ? field.read(bytes, offset) : structuredClone(writtenValue);
    },
    write(bytes, offset, value) {
      field.write(bytes, offset, value);
      const key = keyOf(bytes, offset);
      // Deleted first, so that the newest value is the last one in the map.
      valuesByBytes.delete(key);
      valuesByBytes.set(key, structuredClone(value));
      const [oldestKey] = valuesByBytes.keys();
      if (valuesByBytes.size > MAX_REMEMBERED) valuesByBytes.delete(oldestKey!);
    },
  };
}

/** Two bytes, the low one first: [0x34, 0x12] is 0x1234. Writing a number that doesn't fit throws. */
export const littleEndianWord: Field<number> = {
  size: 2,
  read: (bytes, offset) => bytes[offset]! + 256 * bytes[offset + 1]!,
  write: (bytes, offset, value) => bytes.set(numberToTwoUint8(value), offset),
};

/** 0 is false. Any other byte is true, and stays as it is until false is written. */
export const flag = writeOnlyIfChanged(
  converted<number, boolean>(byte, { toValue: Boolean, toStored: Number }),
);
/** 0 is true. Any other byte is false, and stays as it is until true is written. */
export const invertedFlag = writeOnlyIfChanged(
  converted<number, boolean>(byte, {
    toValue: (stored) => stored === 0,
    toStored: (value) => (value ? 0 : 1),
  }),
);

/**
 * Stores one of these values as its index in the list: with `indexIn([1, 2, 4])`, the value 4 is the byte 2. An index
 * without a value reads as `defaultValue`, and stays in the record until another value is written.
 */
export function indexIn(values: readonly number[], defaultValue = values[0]!): Field<number> {
  const read = (bytes: StoredBytes, offset: number): number => values[bytes[offset]!] ?? defaultValue;
  return {
    size: 1,
    read,
    write(bytes, offset, value) {
      if (value === read(bytes, offset)) return;
      const listedValue = values.includes(value) ? value : defaultValue;
      // The default value needn't be in the list. It's stored as 0 then.
      bytes[offset] = Math.max(values.indexOf(listedValue), 0);
    },
  };
}

/** In whole degrees. Fractions are cut off. */
const hue = converted<number, number>(littleEndianWord, {
  toValue: (stored) => stored,
  toStored: (value) => Math.trunc(value),
});
export const colour = record({ h: hue, s: byte, v: byte });

/** The code of a key. Returns undefined for a key that the controller doesn't know, and logs its name. */
export function codeOf(table: CodeTable, name: string): number | undefined {
  const code = table.code(name);
  const meansNoKey = !name || name === 'NC';
  if (code === undefined && !meansNoKey) log.warn('key without a code left out', name);
  return code;
}

/**
 * The name of a key, stored as its code. A key that the controller doesn't know is stored as no key ("NC"). If there is
 * no code for that, the old key stays.
 */
export const keyName = (table: CodeTable): Field<string> =>
  writeOnlyIfChanged({
    size: 1,
    read: (bytes, offset) => table.name(bytes[offset]!) ?? 'NC',
    write(bytes, offset, name) {
      const code = codeOf(table, name) ?? table.code('NC');
      if (code !== undefined) bytes[offset] = code;
    },
  });
