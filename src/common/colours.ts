import { intToHexStr } from './bytes.ts';
import type { Rgb } from './records/reports.ts';

export const rgbToHex = ({ R, G, B }: Rgb): string =>
  `#${[R, G, B].map((channel) => intToHexStr(channel, 2)).join('')}`;

/** Converts a colour such as `#ff8000`, or its short form `#f80`, to numbers. The # may be missing. */
export function hexToRgb(colour: string): Rgb {
  const digits = colour.replace('#', '');
  // In the short form, each digit stands for two equal ones: `f80` is `ff8800`.
  const sixDigits = digits.length === 3 ? digits.replace(/./g, '$&$&') : digits;
  const value = parseInt(sixDigits, 16);
  return { R: (value >> 16) & 255, G: (value >> 8) & 255, B: value & 255 };
}

/** A colour: the hue in degrees, and the saturation and value (brightness) in per cent. All three can have decimals. */
export interface Hsv {
  h: number;
  s: number;
  v: number;
}

/** Returns the hue in sixths of the colour circle: red is 0, green 2, blue 4, and a red with some blue just below 0. */
function hueInSixths({ R, G, B }: Rgb): number {
  const max = Math.max(R, G, B);
  const range = max - Math.min(R, G, B);
  const isGrey = range === 0;
  if (isGrey) return 0;
  if (max === R) return (G - B) / range;
  if (max === G) return 2 + (B - R) / range;
  return 4 + (R - G) / range;
}

export function rgbToHsv(colour: Rgb): Hsv {
  const max = Math.max(colour.R, colour.G, colour.B);
  const min = Math.min(colour.R, colour.G, colour.B);
  const isBlack = max === 0;
  return {
    // Between magenta and red, the hue in sixths is negative. A whole turn more makes it positive.
    h: ((hueInSixths(colour) + 6) % 6) * 60,
    s: isBlack ? 0 : (100 * (max - min)) / max,
    v: (100 * max) / 255,
  };
}

/** Returns red, green and blue from 0 to 255. The numbers can have decimals. */
export function hsvToRgb({ h, s, v }: Hsv): Rgb {
  // The textbook formula `v - v * s * max(0, min(k, 4 - k, 1))`, where k is `(n + h / 60) mod 6`, and n is 5 for red, 3
  // for green and 1 for blue.
  const channel = (n: number): number => {
    const k = (n + h / 60) % 6;
    return 255 * (v / 100) * (1 - (s / 100) * Math.max(0, Math.min(k, 4 - k, 1)));
  };
  return { R: channel(5), G: channel(3), B: channel(1) };
}
