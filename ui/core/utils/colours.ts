import { intToHexStr } from '#common/bytes.ts';
import { hexToRgb, hsvToRgb, rgbToHex, rgbToHsv, type Hsv } from '#common/colours.ts';
import type { Rgb } from '#common/records/reports.ts';

interface Hsl {
  h: number;
  s: number;
  l: number;
}

export const hexToHsv = (colour: string): Hsv => rgbToHsv(hexToRgb(colour));

export function hsvToHex(colour: Hsv): string {
  const { R, G, B } = hsvToRgb(colour);
  return rgbToHex({ R: Math.round(R), G: Math.round(G), B: Math.round(B) });
}

export function hsvToHsl({ h, s, v }: Hsv): Hsl {
  const l = (v * (200 - s)) / 200;
  const room = Math.min(l, 100 - l);
  return { h, s: room && (100 * (v - l)) / room, l };
}

/** Red, green, blue and opacity. */
function channelsOf(colour: string): number[] {
  const digits = colour === 'transparent' ? 'ffffff00' : colour.replace('#', '');
  const pairs = digits.length < 5 ? digits.replace(/./g, '$&$&') : digits;
  return `${pairs}ff`
    .match(/../g)!
    .slice(0, 4)
    .map((pair) => parseInt(pair, 16));
}

/** Takes 3, 4, 6 and 8 digits, and "transparent", which is white. */
export function mixColors(from: string, to: string, share: number): string {
  const target = channelsOf(to);
  const mixed = channelsOf(from).map((value, index) => Math.round(value + (target[index]! - value) * share));
  return `#${mixed.map((value) => intToHexStr(value)).join('')}`.replace(/(?<=^.{7})ff$/, '');
}

export const rgbToRgbStr = ({ R, G, B }: Rgb): string => `rgb(${R}, ${G}, ${B})`;

/** A dim light lets through what is behind it. */
export const rgbToRgba = ({ R, G, B }: Rgb): string =>
  `rgba(${R}, ${G}, ${B}, ${Number((Math.max(R, G, B) / 255).toFixed(3))})`;

/** By so many points of its lightness in per cent. */
export const lightened = (colour: Rgb, points: number): string =>
  `hsl(from ${rgbToRgbStr(colour)} h s calc(l + ${points}))`;
