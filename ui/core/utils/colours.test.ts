import { expect, it } from 'vitest';
import { hsvToRgb } from '#common/colours.ts';
import {
  colorProcess,
  hexToHsv,
  hslToHex,
  hslToRgb,
  hsvToHex,
  hsvToHsl,
  mixColors,
  rgbToHsl,
  rgbToRgba,
} from './colours.ts';

it.each([
  ['#0080ff', [209.882, 100, 100]],
  ['#804040', [0, 50, 50.196]],
  ['#c71a2b', [354.104, 86.935, 78.039]],
  ['#777', [0, 0, 46.667]],
  ['#000000', [0, 0, 0]],
])('converts %s to hue, saturation and brightness, and back', (colour, parts) => {
  const hsv = hexToHsv(colour);
  expect(Object.values(hsv).map((part) => Number(part.toFixed(3)))).toEqual(parts);
  expect(hsvToHex(hsv)).toBe(colour.replace(/^#(.)(.)(.)$/, '#$1$1$2$2$3$3'));
});

it('does not round RGB values in between', () => {
  expect(hsvToRgb({ h: 210, s: 100, v: 100 })).toEqual({ R: 0, G: 127.5, B: 255 });
  expect(hsvToHex({ h: 210, s: 100, v: 100 })).toBe('#0080ff');
});

it.each([
  [
    { h: 0, s: 50, v: 50 },
    { h: 0, s: 100 / 3, l: 37.5 },
  ],
  [
    { h: 0, s: 0, v: 100 },
    { h: 0, s: 0, l: 100 },
  ],
  [
    { h: 9, s: 100, v: 100 },
    { h: 9, s: 100, l: 50 },
  ],
  [
    { h: 9, s: 100, v: 0 },
    { h: 9, s: 0, l: 0 },
  ],
])('converts %j to HSL', (hsv, { h, s, l }) => {
  expect(hsvToHsl(hsv)).toEqual({ h, s: expect.closeTo(s), l });
});

it.each([
  [{ h: 0, s: 100, l: 50 }, { R: 255, G: 0, B: 0 }, '#ff0000'],
  [{ h: 120, s: 100, l: 25 }, { R: 0, G: 127.5, B: 0 }, '#008000'],
  [{ h: 210, s: 50, l: 70 }, { R: 140.25, G: 178.5, B: 216.75 }, '#8cb3d9'],
])('converts %j from HSL', (hsl, { R, G, B }, hex) => {
  const rgb = { R: expect.closeTo(R), G: expect.closeTo(G), B: expect.closeTo(B) };
  expect(hslToRgb(hsl)).toEqual(rgb);
  expect(hslToHex(hsl)).toBe(hex);
  expect(rgbToHsl({ R, G, B })).toEqual({ h: hsl.h, s: expect.closeTo(hsl.s), l: expect.closeTo(hsl.l) });
});

it.each([
  ['transparent', '#E84950', 0.5, '#f4a4a880'],
  ['#45494aff', '#E84950ff', 0.5, '#97494d'],
  ['#fff', '#000', 0.5, '#808080'],
  ['#fff0', '#000f', 0.25, '#bfbfbf40'],
])('mixes %s with %s', (from, to, share, mixed) => {
  expect(mixColors(from, to, share)).toBe(mixed);
});

it('truncates the channels of mixed rgb() colours', () => {
  expect(colorProcess('#323333', '#c71a2b', 0.5)).toBe('rgb(124,38,47)');
});

it('shows dim lights as transparent', () => {
  expect(rgbToRgba({ R: 100, G: 50, B: 0 })).toBe('rgba(100, 50, 0, 0.392)');
  expect(rgbToRgba({ R: 255, G: 0, B: 0 })).toBe('rgba(255, 0, 0, 1)');
});
