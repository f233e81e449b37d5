import { intToHexStr } from './bytes.ts';
import type { Rgb } from './records/reports.ts';

export const rgbToHex = ({ R, G, B }: Rgb): string => `#${intToHexStr(R)}${intToHexStr(G)}${intToHexStr(B)}`;

/** Takes #rrggbb, #rgb and rgb. */
export function hexToRgb(colour: string): Rgb {
  const digits = colour.replace('#', '');
  const value = parseInt(digits.length === 3 ? digits.replace(/./g, '$&$&') : digits, 16);
  return { R: (value >> 16) & 255, G: (value >> 8) & 255, B: value & 255 };
}
