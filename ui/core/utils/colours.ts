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
  // In a fully saturated colour, `v` is larger than `l` by this much.
  const largestGap = Math.min(l, 100 - l);
  return { h, s: largestGap && (100 * (v - l)) / largestGap, l };
}

export function hslToHsv({ h, s, l }: Hsl): Hsv {
  const v = l + (s * Math.min(l, 100 - l)) / 100;
  return { h, s: v && 200 * (1 - l / v), v };
}

export const rgbToHsl = (colour: Rgb): Hsl => hsvToHsl(rgbToHsv(colour));
export const hslToRgb = (colour: Hsl): Rgb => hsvToRgb(hslToHsv(colour));
export const hslToHex = (colour: Hsl): string => hsvToHex(hslToHsv(colour));

const areWithin = (max: number, ...values: number[]): boolean =>
  values.every((value) => value >= 0 && value <= max);
/** HSV colours have the same limits, and are checked with this, too. */
export const isValidHSL = (h: number, s: number, l: number): boolean =>
  areWithin(360, h) && areWithin(100, s, l);
export const isValidRGB = (...channels: [r: number, g: number, b: number]): boolean =>
  areWithin(255, ...channels);

/** Red, green, blue and opacity, from 0 to 255. */
function parseChannels(colour: string): number[] {
  const digits = colour === 'transparent' ? 'ffffff00' : colour.replace('#', '');
  const longForm = digits.length < 5 ? digits.replace(/./g, '$&$&') : digits;
  return `${longForm}ff`
    .match(/../g)!
    .slice(0, 4)
    .map((pair) => parseInt(pair, 16));
}

function mixChannels(from: string, to: string, share: number): number[] {
  const target = parseChannels(to);
  return parseChannels(from).map((value, index) => value + (target[index]! - value) * share);
}

/** Mixes hex colours with 3, 4, 6 or 8 digits. "transparent" counts as white without opacity. */
export function mixColors(from: string, to: string, share: number): string {
  const digits = mixChannels(from, to, share).map((value) => intToHexStr(Math.round(value)));
  return `#${digits.join('')}`.replace(/(?<=^.{7})ff$/, '');
}

/** Like `mixColors`, but returns `rgb(…)` without opacity, and truncates the channels instead of rounding them. */
export const colorProcess = (from: string, to: string, share: number): string =>
  `rgb(${mixChannels(from, to, share).slice(0, 3).map(Math.trunc).join()})`;

export const rgbToRgbStr = ({ R, G, B }: Rgb): string => `rgb(${R}, ${G}, ${B})`;

/** Shows the colour of a lamp: the dimmer it is, the more transparent. */
export const rgbToRgba = ({ R, G, B }: Rgb): string =>
  `rgba(${R}, ${G}, ${B}, ${Number((Math.max(R, G, B) / 255).toFixed(3))})`;

/** A CSS colour whose lightness is higher by so many percentage points. */
export const lightened = (colour: Rgb, points: number): string =>
  `hsl(from ${rgbToRgbStr(colour)} h s calc(l + ${points}))`;
