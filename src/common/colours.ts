import { intToHexStr } from './bytes.ts';
import type { Rgb } from './records/reports.ts';

export const rgbToHex = ({ R, G, B }: Rgb): string => `#${intToHexStr(R)}${intToHexStr(G)}${intToHexStr(B)}`;

/** Takes #rrggbb, #rgb and rgb. */
export function hexToRgb(colour: string): Rgb {
  const digits = colour.replace('#', '');
  const value = parseInt(digits.length === 3 ? digits.replace(/./g, '$&$&') : digits, 16);
  return { R: (value >> 16) & 255, G: (value >> 8) & 255, B: value & 255 };
}

/** Hue in degrees, the rest in per cent. Nothing here rounds but what gives hexadecimal text. */
export interface Hsv {
  h: number;
  s: number;
  v: number;
}
export function rgbToHsv({ R, G, B }: Rgb): Hsv {
  const max = Math.max(R, G, B);
  const range = max - Math.min(R, G, B);
  const sixth = max === R ? (G - B) / range : max === G ? 2 + (B - R) / range : 4 + (R - G) / range;
  return {
    h: range && ((sixth + 6) % 6) * 60,
    s: max && (100 * range) / max,
    v: (100 * max) / 255,
  };
}

export function hsvToRgb({ h, s, v }: Hsv): Rgb {
  const channel = (offset: number): number => {
    const sixth = (offset + h / 60) % 6;
    return 255 * (v / 100) * (1 - (s / 100) * Math.max(0, Math.min(sixth, 4 - sixth, 1)));
  };
  return { R: channel(5), G: channel(3), B: channel(1) };
}
