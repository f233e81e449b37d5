import { intToHexStr } from './bytes.ts';
import type { Rgb } from './records/reports.ts';

export const rgbToHex = ({ R, G, B }: Rgb): string => `#${intToHexStr(R)}${intToHexStr(G)}${intToHexStr(B)}`;

/** Accepts #rrggbb and #rgb, also without the #. */
export function hexToRgb(colour: string): Rgb {
  const digits = colour.replace('#', '');
  const sixDigits = digits.length === 3 ? digits.replace(/./g, '$&$&') : digits;
  const value = parseInt(sixDigits, 16);
  return { R: (value >> 16) & 255, G: (value >> 8) & 255, B: value & 255 };
}

/** Hue in degrees, saturation and value in per cent. The conversions below don't round. */
export interface Hsv {
  h: number;
  s: number;
  v: number;
}

export function rgbToHsv({ R, G, B }: Rgb): Hsv {
  const max = Math.max(R, G, B);
  const range = max - Math.min(R, G, B);
  // The hue in sixths of the colour circle: red is 0, green 2, blue 4.
  const hueSixths = max === R ? (G - B) / range : max === G ? 2 + (B - R) / range : 4 + (R - G) / range;
  return {
    h: range && ((hueSixths + 6) % 6) * 60,
    s: max && (100 * range) / max,
    v: (100 * max) / 255,
  };
}

export function hsvToRgb({ h, s, v }: Hsv): Rgb {
  /** All channels have the same curve over the hue, shifted by the offset in sixths of the colour circle. */
  const channel = (offset: number): number => {
    const hueSixths = (offset + h / 60) % 6;
    const reduction = Math.max(0, Math.min(hueSixths, 4 - hueSixths, 1));
    return 255 * (v / 100) * (1 - (s / 100) * reduction);
  };
  return { R: channel(5), G: channel(3), B: channel(1) };
}
