import { intToHexStr } from '#common/bytes.ts';
import { hexToRgb, hsvToRgb, rgbToHex, rgbToHsv, type Hsv } from '#common/colours.ts';
import type { Rgb } from '#common/records/reports.ts';

/** The hue is from 0 to 360, saturation and lightness from 0 to 100. */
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
  // In a fully saturated colour of this lightness, `v` is larger than `l` by this much. It is 0 for black and white.
  const largestGap = Math.min(l, 100 - l);
  const saturation = largestGap === 0 ? 0 : (100 * (v - l)) / largestGap;
  return { h, s: saturation, l };
}

export function hslToHsv({ h, s, l }: Hsl): Hsv {
  const v = l + (s * Math.min(l, 100 - l)) / 100;
  const saturation = v === 0 ? 0 : 200 * (1 - l / v);
  return { h, s: saturation, v };
}

export const rgbToHsl = (colour: Rgb): Hsl => hsvToHsl(rgbToHsv(colour));
export const hslToRgb = (colour: Hsl): Rgb => hsvToRgb(hslToHsv(colour));
export const hslToHex = (colour: Hsl): string => hsvToHex(hslToHsv(colour));

const areWithin = (max: number, ...values: number[]): boolean =>
  values.every((value) => value >= 0 && value <= max);
export const isValidHSL = (h: number, s: number, l: number): boolean =>
  areWithin(360, h) && areWithin(100, s, l);
export const isValidHSV = isValidHSL;
export const isValidRGB = (...channels: [r: number, g: number, b: number]): boolean =>
  areWithin(255, ...channels);

/** Returns the red, green, blue and opacity of a colour such as "#f80" or "#ff8800cc", from 0 to 255 each. */
function parseChannels(colour: string): number[] {
  // Unlike in CSS, "transparent" is white without opacity here.
  const digits = colour === 'transparent' ? 'ffffff00' : colour.replace('#', '');
  // The short form "f80" stands for "ff8800".
  const isShortForm = digits.length <= 4;
  const twoDigitsEach = isShortForm ? digits.replace(/./g, '$&$&') : digits;
  // A colour without digits for its opacity is opaque.
  const channels = twoDigitsEach.padEnd(8, 'f').match(/../g)!;
  return channels.map((channel) => parseInt(channel, 16));
}

function mixChannels(from: string, to: string, share: number): number[] {
  const target = parseChannels(to);
  return parseChannels(from).map((value, index) => value + (target[index]! - value) * share);
}

/** `share` goes from 0 (only `from`) to 1 (only `to`). */
export function mixColors(from: string, to: string, share: number): string {
  const channels = mixChannels(from, to, share).map((value) => intToHexStr(Math.round(value)));
  const [red, green, blue, opacity] = channels;
  return opacity === 'ff' ? `#${red}${green}${blue}` : `#${channels.join('')}`;
}

/** Like `mixColors`, but returns `rgb(…)` without opacity, and truncates the channels instead of rounding them. */
export const colorProcess = (from: string, to: string, share: number): string =>
  `rgb(${mixChannels(from, to, share).slice(0, 3).map(Math.trunc).join()})`;

export const rgbToRgbStr = ({ R, G, B }: Rgb): string => `rgb(${R}, ${G}, ${B})`;

/** The colour of a lamp on a picture: the dimmer the lamp is, the more transparent. */
export const rgbToRgba = ({ R, G, B }: Rgb): string =>
  `rgba(${R}, ${G}, ${B}, ${Number((Math.max(R, G, B) / 255).toFixed(3))})`;

export const lightened = (colour: Rgb, points: number): string =>
  `hsl(from ${rgbToRgbStr(colour)} h s calc(l + ${points}))`;
