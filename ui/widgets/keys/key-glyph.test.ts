import { expect, it } from 'vitest';
import { glyphOf } from './key-glyph.ts';

it.each([
  ['KB_F1', 'F1'],
  ['KB_NUM_ENTER', 'Enter'],
  ['KB_LSHIFT', 'Lshift'],
  ['KB_DOT', '.'],
  ['LSB', 'LSB'],
  ['LSUp', 'L'],
  ['MS_WHEEL_UP', undefined],
  ['KB_SPACE', undefined],
  ['DownLeft', undefined],
])('writes on the key %s: %s', (name, text) => {
  expect(glyphOf(name).text).toBe(text);
});
