import { expect, it, vi } from 'vitest';
import * as bytes from './bytes.ts';
import { hexToRgb, rgbToHex } from './colours.ts';
import { buildGuid, getRandomId } from './ids.ts';
import { clamp } from './numbers.ts';
import { diff, getEnumName } from './plain-data.ts';
import { insertStr, trim } from './texts.ts';
import { getTimeDiffStr } from './times.ts';

it('copies a part of one list into a copy of another', () => {
  const target = [1, 2, 3, 4, 5];
  expect(bytes.arrayCopy(new Uint8Array([7, 8, 9]), 1, target, 2, 2)).toEqual([1, 2, 8, 9, 5]);
  expect(bytes.arrayCopy([7, 8], 1, target, 0, 4)).toEqual([8, 5]);
  expect(target).toEqual([1, 2, 3, 4, 5]);
});

it('replaces what is missing or no number in a report', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const report: unknown[] = new Array(64);
  Object.assign(report, [15, true, false, null, 'x', 255]);
  expect(bytes.formatBytes(report)).toBe(report);
  expect(report).toEqual([15, 1, 0, 0, 0, 255, ...new Array(58).fill(0)]);
  expect(warn.mock.calls).toEqual([['[warn]formatBytes NaN, index: 0x04']]);
});

it.each([
  [[1, 2, 3], [1, 2, 3], -1, -1],
  [[1, 2, 3, 4], [1, 0, 3, 0], 1, 3],
  [[1, 2, 3], [1, 2, 0], 2, 2],
  [[1, 2, 3], [1, 2], 0, 2],
  [[], [1], 0, -1],
  [[], [], 0, -1],
])('bytesDiff: %j and %j differ from %i to %i', (a, b, StartDiffIndex, EndDiffIndex) => {
  expect(bytes.bytesDiff(a, b)).toEqual({ StartDiffIndex, EndDiffIndex });
});

it('joins and splits 16-bit values, and refuses what does not fit', () => {
  expect(bytes.twoUint8ToNumber(0x34, 0x12)).toBe(0x1234);
  expect(bytes.twoUint8ToNumberBigEndian(0x12, 0x34)).toBe(0x1234);
  expect(bytes.numberToTwoUint8(0x1234)).toEqual([0x34, 0x12]);
  expect(() => bytes.twoUint8ToNumber(256, 0)).toThrow('between 0 and 255.');
  for (const value of [65536, -1, 1.5, NaN])
    expect(() => bytes.numberToTwoUint8(value)).toThrow('between 0 and 65535.');
});

it.each([
  ['a set bit', bytes.isBitSet(0b100, 2), true],
  ['a bit that is not set', bytes.isBitSet(0b100, 1), false],
  ['a cleared bit', bytes.clearBit(0b111, 1), 0b101],
  ['a newly set bit', bytes.setBit(0b100, 0), 0b101],
  ['an insertion', insertStr('ad', 1, 'bc'), 'abcd'],
  ['seconds', getTimeDiffStr(59_600), '60s'],
  ['hours', getTimeDiffStr(7_199_999), '1h'],
  ['days', getTimeDiffStr(86_400_000), '1d'],
  ['a value between bounds in the wrong order', clamp(12, 10, 0), 10],
  ['the name of a code', getEnumName({ none: '2', first: 2, second: 2 }, 2), 'first'],
])('gives %s', (_, value, expected) => expect(value).toBe(expected));

it('copies a buffer to a list, and appends bytes to it', () => {
  const list = bytes.bufferToArray(Buffer.from([1, 2]));
  expect(Array.isArray(list)).toBe(true);
  bytes.addRange(list, new Uint8Array([3, 4]));
  expect(list).toEqual([1, 2, 3, 4]);
});

it('makes ids of a fixed length, even from small numbers', () => {
  expect(buildGuid()).toMatch(/^[\da-f]{8}-[\da-f]{4}-4[\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/);
  vi.spyOn(Math, 'random').mockReturnValueOnce(0.00002);
  expect(getRandomId()).toBe('00014f');
});

it('lists what differs between two objects', () => {
  const before = { same: [1], list: [1, 2], gone: 0, inner: { same: 1, value: 1 }, alike: { same: 1 } };
  const after = { same: [1], list: [1], come: null, inner: { same: 1, value: 2 }, alike: { same: 1 } };
  expect(diff(before, after)).toEqual({
    list: { old: [1, 2], new: [1] },
    gone: { old: 0 },
    come: { new: null },
    inner: { value: { old: 1, new: 2 } },
  });
});

it('converts bytes to texts and back', () => {
  const text = '\ufeffÄ手😀';
  expect(bytes.strToUTF8Bytes('😀')).toEqual([0xf0, 0x9f, 0x98, 0x80]);
  expect(bytes.utf8BytesToStr(bytes.strToUTF8Bytes(text))).toBe(text);
  expect(bytes.strToAsciiBytes('A😀')).toEqual([65, 0x3d, 0]);
  expect(bytes.asciiBytesToStr([65, 0xc2])).toBe('AB');
  expect(bytes.fromCharCodes([65, 66, 67])).toBe('ABC\0');
  expect(bytes.formatByteToStr(new Uint8Array([15, 242, 0]))).toBe('0f,f2,00');
  expect(trim('\0\u3000 a\0b \u2028\0')).toBe('a\0b');
  expect(trim('\0\0')).toBe('');
});

it('reads all notations of a colour', () => {
  expect(rgbToHex({ R: 0, G: 10, B: 255 })).toBe('#000aff');
  expect(['#000aff', '#0af', '0af'].map(hexToRgb)).toEqual([
    { R: 0, G: 10, B: 255 },
    { R: 0, G: 170, B: 255 },
    { R: 0, G: 170, B: 255 },
  ]);
});
