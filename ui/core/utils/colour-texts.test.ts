import { expect, it } from 'vitest';
import { parseColorTextToHEX, parseColorTextToHSV } from './colour-texts.ts';

it.each([
  ['hsv(0, 50%, 50%)', [0, 50, 50], '#804040'],
  ['HSV( 10 , 20% , 30% )', [10, 20, 30], '#4d403d'],
  ['hsv(10.5, 20%, .5%)', [10.5, 20, 0.5], '#010101'],
  ['hsl(120, 100%, 25%)', [120, 100, 50], '#008000'],
  ['hsl(0, 0%, 0%)', [0, 0, 0], '#000000'],
  ['rgb(0,128,255)', [210, 100, 100], '#0080ff'],
  ['#ABC', [210, 17, 80], '#aabbcc'],
  ['0080ff', [210, 100, 100], '#0080ff'],
])('reads %s', (text, hsv, hex) => {
  expect(Object.values(parseColorTextToHSV(text)!)).toEqual(hsv);
  expect(parseColorTextToHEX(text)).toBe(hex);
});

it.each([
  '',
  'abcd',
  ' #abc',
  'rgb(256,0,0)',
  'rgb(1.5,0,0)',
  'hsv(361, 50%, 50%)',
  'hsv(10, 20 %, 30%)',
  'hsv (10, 20%, 30%)',
  'hsl(0, -1%, 5.%)',
])('finds no colour in "%s"', (text) => {
  expect([parseColorTextToHSV(text), parseColorTextToHEX(text)]).toEqual([null, null]);
});
