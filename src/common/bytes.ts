/** A list of whole numbers from 0 to 255. */
type Bytes = ArrayLike<number>;

/**
 * Returns a copy of the target in which `count` items are replaced by items of the source. If the source ends earlier,
 * the copy is shorter than the target.
 */
export function arrayCopy(
  source: Bytes,
  sourceIndex: number,
  target: readonly number[],
  targetIndex: number,
  count: number,
): number[] {
  const result = target.slice(0, targetIndex);
  const sourceEnd = Math.min(sourceIndex + count, source.length);
  for (let index = sourceIndex; index < sourceEnd; index++) result.push(source[index]!);
  for (let index = targetIndex + count; index < target.length; index++) result.push(target[index]!);
  return result;
}

export const bufferToArray = (buffer: Bytes): number[] => Array.from(buffer);

/** Appends the items to the list itself. */
export function addRange(list: number[], items: Bytes): void {
  for (let index = 0; index < items.length; index++) list.push(items[index]!);
}

/**
 * Prepares a report for sending, in place: missing items and false become 0, true becomes 1. Anything else that is no
 * number becomes 0, with a warning.
 */
export function formatBytes(list: unknown[]): number[] {
  for (let index = 0; index < list.length; index++) {
    const item = list[index];
    if (typeof item === 'number' && !Number.isNaN(item)) continue;
    if (item === undefined || item === null || typeof item === 'boolean') {
      list[index] = item ? 1 : 0;
    } else if (Number.isNaN(Number(item))) {
      console.warn(`[warn]formatBytes NaN, index: 0x${intToHexStr(index)}`);
      list[index] = 0;
    }
  }
  return list as number[];
}

/**
 * The first and the last index at which the lists differ, or -1 for equal lists. Lists of different lengths count as
 * different from the first to the last item of `a`.
 */
export function bytesDiff(a: Bytes, b: Bytes): { StartDiffIndex: number; EndDiffIndex: number } {
  let last = a.length - 1;
  if (a.length === 0 || a.length !== b.length) return { StartDiffIndex: 0, EndDiffIndex: last };
  while (last >= 0 && a[last] === b[last]) last--;
  if (last < 0) return { StartDiffIndex: -1, EndDiffIndex: -1 };
  let first = 0;
  while (a[first] === b[first]) first++;
  return { StartDiffIndex: first, EndDiffIndex: last };
}

/** `bit` is the number of a bit, from 0 for the lowest. */
export const isBitSet = (value: number, bit: number): boolean => ((value >> bit) & 1) === 1;
export const clearBit = (value: number, bit: number): number => value & ~(1 << bit);
export const setBit = (value: number, bit: number): number => value | (1 << bit);

const isIntegerUpTo = (max: number, value: number): boolean =>
  Number.isInteger(value) && value >= 0 && value <= max;

export function twoUint8ToNumber(low: number, high: number): number {
  if (!isIntegerUpTo(255, low) || !isIntegerUpTo(255, high))
    throw new Error('Invalid input: Both arguments must be integers between 0 and 255.');
  return high * 256 + low;
}

export const twoUint8ToNumberBigEndian = (high: number, low: number): number => twoUint8ToNumber(low, high);

/** Splits a 16-bit number into its bytes, the low one first. */
export function numberToTwoUint8(value: number): [low: number, high: number] {
  if (!isIntegerUpTo(65535, value))
    throw new Error('Invalid input: Number must be an integer between 0 and 65535.');
  return [value & 255, value >> 8];
}

export const intToHexStr = (value: number, width = 2): string => value.toString(16).padStart(width, '0');

/** Formats a report for the log, such as `0f,f2,00`. */
export const formatByteToStr = (bytes: Bytes): string =>
  Array.from(bytes, (byte) => intToHexStr(byte)).join(',');

const encoder = new TextEncoder();
const decoder = new TextDecoder('utf-8', { ignoreBOM: true });

export const strToUTF8Bytes = (text: string): number[] => Array.from(encoder.encode(text));
export const utf8BytesToStr = (bytes: Bytes): string => decoder.decode(Uint8Array.from(bytes));

export const strToAsciiBytes = (text: string): number[] =>
  Array.from({ length: text.length }, (_, index) => text.charCodeAt(index) & 0xff);
export const asciiBytesToStr = (bytes: Bytes): string =>
  String.fromCharCode(...Array.from(bytes, (byte) => byte & 0x7f));

/** One character per byte. The bytes are treated as pairs, so an odd number of them gets a NUL at the end. */
export const fromCharCodes = (bytes: Bytes): string =>
  String.fromCharCode(...Array.from(bytes)) + (bytes.length % 2 ? '\0' : '');
