import { isDeepStrictEqual } from 'node:util';
import { numberToTwoUint8 } from '#common/bytes.ts';
import type { CodeTable } from '../../drivers/encoding/code-table.ts';
import { byte, converted, struct, type Field, type StoredBytes } from '../../drivers/encoding/fields.ts';
import { log } from '../../support/log.ts';
import { NO_KEY } from './key-codes.ts';

/** Returns a field that skips the first `prefixSize` bytes of a record. They are no settings, and never change. */
export const afterPrefix = <Value>(prefixSize: number, field: Field<Value>): Field<Value> => ({
  size: prefixSize + field.size,
  read: (bytes, offset) => field.read(bytes, offset + prefixSize),
  write: (bytes, offset, value) => field.write(bytes, offset + prefixSize, value),
});

/** Returns a field that skips the first byte of a record: the record's id, such as the code of a stick. */
export function afterId<Value>(field: Field<Value>): Field<Value> {
  return afterPrefix(1, field);
}

/**
 * Returns a field that keeps the stored bytes if they already stand for the written value. Different bytes can stand
 * for the same value, such as 1 and 2 for `true`.
 */
export function writeOnlyIfChanged<Value>(field: Field<Value>): Field<Value> {
  return {
    ...field,
    write(bytes, offset, newValue) {
      const encode = (value: Value): StoredBytes => {
        const copy = bytes.slice(offset, offset + field.size);
        field.write(copy, 0, value);
        return copy;
      };
      const storedValue = field.read(bytes, offset);
      const newBytes = encode(newValue);
      // Compares the encoded values, as different values can be stored as the same byte, such as 1 and 1.2.
      const isUnchanged = isDeepStrictEqual(newBytes, encode(storedValue));
      if (!isUnchanged) bytes.set(newBytes, offset);
    },
  };
}

/** How many written values `remembered` keeps for a field. */
const MAX_REMEMBERED = 100;

/**
 * For a field that stores different values as the same bytes, such as all hues of a colour without saturation. The
 * returned field reads the value that was last written as these bytes. All controllers share the remembered values.
 */
export function remembered<Value>(field: Field<Value>): Field<Value> {
  /** Holds copies, as callers may change a value that they have written or read. */
  const valuesByBytes = new Map<string, Value>();
  function bytesAsText(bytes: StoredBytes, offset: number): string {
    return bytes.subarray(offset, offset + field.size).join();
  }
  return {
    ...field,
    read(bytes, offset) {
      const writtenValue = valuesByBytes.get(bytesAsText(bytes, offset));
      return writtenValue === undefined ? field.read(bytes, offset) : structuredClone(writtenValue);
    },
    write(bytes, offset, value) {
      field.write(bytes, offset, value);
      const writtenBytes = bytesAsText(bytes, offset);
      // A map begins with its oldest entry. Deleting an entry before it's set moves it to the end.
      valuesByBytes.delete(writtenBytes);
      valuesByBytes.set(writtenBytes, structuredClone(value));
      const [oldestBytes = ''] = valuesByBytes.keys();
      if (valuesByBytes.size > MAX_REMEMBERED) valuesByBytes.delete(oldestBytes);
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
 * Stores a value as its index in `values`: in [1, 2, 4], the value 4 has the index 2. A byte that is no index reads as
 * `defaultValue`, and stays in the record until another value is written.
 */
export function storedAsIndexIn(
  values: readonly number[],
  { defaultValue = values[0]! }: { defaultValue?: number } = {},
): Field<number> {
  function read(bytes: StoredBytes, offset: number): number {
    const index = bytes[offset]!;
    return values[index] ?? defaultValue;
  }
  return {
    size: 1,
    read,
    write(bytes, offset, value) {
      const isUnchanged = value === read(bytes, offset);
      if (isUnchanged) return;
      // A value that isn't in the list is stored as the default one, or as 0 if the list lacks the default one, too.
      const knownValue = values.includes(value) ? value : defaultValue;
      bytes[offset] = Math.max(values.indexOf(knownValue), 0);
    },
  };
}

/** A hue in whole degrees. Fractions are cut off. */
const hue = converted<number, number>(littleEndianWord, {
  toValue: (stored) => stored,
  toStored: (value) => Math.trunc(value),
});
/** A colour, with the hue in degrees, and the saturation and brightness in percent. */
export const colour = struct({ h: hue, s: byte, v: byte });

/**
 * Returns the key's code, or undefined if the controller doesn't know the key. Unknown names are logged, except for
 * those that stand for no key.
 */
export function findCodeOrWarn(codes: CodeTable, name: string): number | undefined {
  const code = codes.code(name);
  const meansNoKey = !name || name === NO_KEY;
  if (code === undefined && !meansNoKey) log.warn('key without a code left out', name);
  return code;
}

/** The name of a key, stored as its code. An unknown name is stored as no key. */
export function keyNameField(codes: CodeTable): Field<string> {
  // An unknown code reads as no key, but stays stored until the player chooses another key.
  return writeOnlyIfChanged({
    size: 1,
    read(bytes, offset) {
      const storedCode = bytes[offset]!;
      return codes.name(storedCode) ?? NO_KEY;
    },
    write(bytes, offset, name) {
      const code = findCodeOrWarn(codes, name) ?? codes.code(NO_KEY);
      // Some controllers have no code that stands for no key. They keep the stored key.
      if (code !== undefined) bytes[offset] = code;
    },
  });
}
