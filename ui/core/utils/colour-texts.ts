import { hexToRgb, rgbToHsv, type Hsv } from '#common/colours.ts';
import { hslToHsv, hsvToHex, isValidHSL, isValidHSV, isValidRGB } from './colours.ts';

type Numbers = [number, number, number];

/**
 * Captures the three numbers of a colour such as "hsv(10, 20%, 30%)". `number` is the pattern for each of them, and
 * `unit` follows the last two.
 */
const functionPattern = (name: string, number: string, unit = ''): RegExp =>
  new RegExp(`^${name}\\(\\s*(${number})\\s*,\\s*(${number})${unit}\\s*,\\s*(${number})${unit}\\s*\\)$`, 'i');
const decimal = '[-+]?(?:\\d*\\.)?\\d+';
const integer = '[-+]?\\d+';

/** The notations that players can type, apart from hex. `toHsv` returns false if a number is out of range. */
const notations: readonly { pattern: RegExp; toHsv: (...numbers: Numbers) => Hsv | false }[] = [
  {
    pattern: functionPattern('hsv', decimal, '%'),
    toHsv: (h, s, v) => isValidHSV(h, s, v) && { h, s, v },
  },
  {
    pattern: functionPattern('hsl', decimal, '%'),
    toHsv: (h, s, l) => isValidHSL(h, s, l) && hslToHsv({ h, s, l }),
  },
  {
    pattern: functionPattern('rgb', integer),
    toHsv: (R, G, B) => isValidRGB(R, G, B) && rgbToHsv({ R, G, B }),
  },
];

/** Reads a colour that the player has typed, such as "#f80" or "rgb(255, 128, 0)". */
function parse(text: string): Hsv | null {
  const isHex = /^#?([\da-f]{3}){1,2}$/i.test(text);
  if (isHex) return rgbToHsv(hexToRgb(text));
  for (const { pattern, toHsv } of notations) {
    const match = pattern.exec(text);
    if (!match) continue;
    const numbers = match.slice(1).map(Number) as Numbers;
    return toHsv(...numbers) || null;
  }
  return null;
}

/** Reads a typed colour. Its numbers are rounded, unless the text itself is in HSV. Null if the text is no colour. */
export function parseColorTextToHSV(text: string): Hsv | null {
  const colour = parse(text);
  if (!colour || /^hsv/i.test(text)) return colour;
  return { h: Math.round(colour.h), s: Math.round(colour.s), v: Math.round(colour.v) };
}

export function parseColorTextToHEX(text: string): string | null {
  const colour = parse(text);
  return colour && hsvToHex(colour);
}
