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

export function hslToHsv({ h, s, l }: Hsl): Hsv {
  const v = l + (s * Math.min(l, 100 - l)) / 100;
  return { h, s: v && 200 * (1 - l / v), v };
}

export const rgbToHsl = (colour: Rgb): Hsl => hsvToHsl(rgbToHsv(colour));
export const hslToRgb = (colour: Hsl): Rgb => hsvToRgb(hslToHsv(colour));
export const hslToHex = (colour: Hsl): string => hsvToHex(hslToHsv(colour));

const isWithin = (most: number, ...parts: number[]): boolean =>
  parts.every((part) => part >= 0 && part <= most);
/** Also for hue, saturation and brightness. */
export const isValidHSL = (h: number, s: number, l: number): boolean =>
  isWithin(360, h) && isWithin(100, s, l);
export const isValidRGB = (...channels: [r: number, g: number, b: number]): boolean =>
  isWithin(255, ...channels);

/** Red, green, blue and opacity. */
function channelsOf(colour: string): number[] {
  const digits = colour === 'transparent' ? 'ffffff00' : colour.replace('#', '');
  const pairs = digits.length < 5 ? digits.replace(/./g, '$&$&') : digits;
  return `${pairs}ff`
    .match(/../g)!
    .slice(0, 4)
    .map((pair) => parseInt(pair, 16));
}

function mixChannels(from: string, to: string, share: number): number[] {
  const target = channelsOf(to);
  return channelsOf(from).map((value, index) => value + (target[index]! - value) * share);
}

/** Takes 3, 4, 6 and 8 digits, and "transparent", which is white. */
export function mixColors(from: string, to: string, share: number): string {
  const digits = mixChannels(from, to, share).map((value) => intToHexStr(Math.round(value)));
  return `#${digits.join('')}`.replace(/(?<=^.{7})ff$/, '');
}

/** The same as rgb(…), and without opacity. */
export const colorProcess = (from: string, to: string, share: number): string =>
  `rgb(${mixChannels(from, to, share).slice(0, 3).map(Math.trunc).join()})`;

export const rgbToRgbStr = ({ R, G, B }: Rgb): string => `rgb(${R}, ${G}, ${B})`;

/** A dim light lets through what is behind it. */
export const rgbToRgba = ({ R, G, B }: Rgb): string =>
  `rgba(${R}, ${G}, ${B}, ${Number((Math.max(R, G, B) / 255).toFixed(3))})`;

/** By so many points of its lightness in per cent. */
export const lightened = (colour: Rgb, points: number): string =>
  `hsl(from ${rgbToRgbStr(colour)} h s calc(l + ${points}))`;
