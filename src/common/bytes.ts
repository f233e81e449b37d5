type Bytes = ArrayLike<number>;

/**
 * Returns a copy of the target in which `count` items are replaced by items of the source. If the source has fewer, the
 * copy is shorter than the target.
 */
export function arrayCopy(
  source: Bytes,
  sourceIndex: number,
  target: readonly number[],
  targetIndex: number,
  count: number,
): number[] {
  const itemsBefore = target.slice(0, targetIndex);
  const newItems = Array.from(source).slice(sourceIndex, sourceIndex + count);
  const itemsAfter = target.slice(targetIndex + count);
  return [...itemsBefore, ...newItems, ...itemsAfter];
}

export const bufferToArray = (buffer: Bytes): number[] => Array.from(buffer);

/** Appends the items to the list itself. With very many items, `list.push(...items)` would fail. */
export function addRange(list: number[], items: Bytes): void {
  for (let index = 0; index < items.length; index++) list.push(items[index]!);
}

/**
 * Makes a report ready to send, in place: gaps, null, false and what isn't a number become 0, and true becomes 1. All
 * other items stay, even a text such as '12'.
 */
export function formatBytes(list: unknown[]): number[] {
  // Unlike `forEach`, this also visits the gaps of a list such as `[1, , 3]`.
  for (let index = 0; index < list.length; index++) {
    const item = list[index] ?? 0;
    const isNumber = !Number.isNaN(Number(item));
    if (!isNumber) console.warn(`[warn]formatBytes NaN, index: 0x${intToHexStr(index)}`);
    if (typeof item === 'boolean') list[index] = Number(item);
    else list[index] = isNumber ? item : 0;
  }
  return list as number[];
}

/** Returns the first and the last index at which two lists differ, or -1 for both if the lists are equal. */
export function bytesDiff(a: Bytes, b: Bytes): { StartDiffIndex: number; EndDiffIndex: number } {
  // Lists of different lengths count as different from start to end. Two empty lists give 0 and -1.
  if (a.length === 0 || a.length !== b.length) return { StartDiffIndex: 0, EndDiffIndex: a.length - 1 };
  const areDifferent = Array.from(a, (byte, index) => byte !== b[index]);
  return { StartDiffIndex: areDifferent.indexOf(true), EndDiffIndex: areDifferent.lastIndexOf(true) };
}

export const isBitSet = (value: number, bitIndex: number): boolean => ((value >> bitIndex) & 1) === 1;
export const clearBit = (value: number, bitIndex: number): number => value & ~(1 << bitIndex);
export const setBit = (value: number, bitIndex: number): number => value | (1 << bitIndex);

const isIntegerFrom0To = (max: number, value: number): boolean =>
  Number.isInteger(value) && value >= 0 && value <= max;

/** Joins two bytes to a 16-bit number: 0x34 and 0x12 are 0x1234. */
export function twoUint8ToNumber(low: number, high: number): number {
  if (!isIntegerFrom0To(255, low) || !isIntegerFrom0To(255, high))
    throw new Error('Invalid input: Both arguments must be integers between 0 and 255.');
  return high * 256 + low;
}

export const twoUint8ToNumberBigEndian = (high: number, low: number): number => twoUint8ToNumber(low, high);

export function numberToTwoUint8(value: number): [low: number, high: number] {
  if (!isIntegerFrom0To(65535, value))
    throw new Error('Invalid input: Number must be an integer between 0 and 65535.');
  return [value & 255, value >> 8];
}

export const intToHexStr = (value: number, width = 2): string => value.toString(16).padStart(width, '0');

/** Formats bytes for the log, such as `0f,f2,00`. */
export const formatByteToStr = (bytes: Bytes): string =>
  Array.from(bytes, (byte) => intToHexStr(byte)).join(',');

const encoder = new TextEncoder();
/** Decodes UTF-8. Keeps a byte order mark, so that a text can be converted back to the same bytes. */
const decoder = new TextDecoder('utf-8', { ignoreBOM: true });

export const strToUTF8Bytes = (text: string): number[] => Array.from(encoder.encode(text));
export const utf8BytesToStr = (bytes: Bytes): string => decoder.decode(Uint8Array.from(bytes));

/** Returns one byte per character. Characters that ASCII lacks become wrong ones, but still have one byte each. */
export const strToAsciiBytes = (text: string): number[] =>
  Array.from({ length: text.length }, (_, index) => text.charCodeAt(index) & 0xff);
/** Returns one character per byte. ASCII has only seven bits, so the highest bit of each byte is ignored. */
export const asciiBytesToStr = (bytes: Bytes): string =>
  String.fromCharCode(...Array.from(bytes, (byte) => byte & 0x7f));

/** Makes a text with one character per byte, and a NUL at the end if the number of bytes is odd. */
export const fromCharCodes = (bytes: Bytes): string =>
  String.fromCharCode(...Array.from(bytes)) + (bytes.length % 2 ? '\0' : '');
