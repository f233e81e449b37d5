import { hexToRgb, rgbToHsv, type Hsv } from '#common/colours.ts';
import { hslToHsv, hsvToHex, isValidHSL, isValidRGB } from './colours.ts';

type Numbers = [number, number, number];

/** Matches three numbers in brackets, such as "hsv(10, 20%, 30%)". The last two may need a unit. */
const functionPattern = (name: string, number: string, unit = ''): RegExp =>
  new RegExp(`^${name}\\(\\s*(${number})\\s*,\\s*(${number})${unit}\\s*,\\s*(${number})${unit}\\s*\\)$`, 'i');
const decimal = '[-+]?(?:\\d*\\.)?\\d+';

/** The notations besides hex. Numbers out of range give false instead of a colour. */
const notations: readonly [pattern: RegExp, toHsv: (...numbers: Numbers) => Hsv | false][] = [
  [functionPattern('hsv', decimal, '%'), (h, s, v) => isValidHSL(h, s, v) && { h, s, v }],
  [functionPattern('hsl', decimal, '%'), (h, s, l) => isValidHSL(h, s, l) && hslToHsv({ h, s, l })],
  [functionPattern('rgb', '[-+]?\\d+'), (R, G, B) => isValidRGB(R, G, B) && rgbToHsv({ R, G, B })],
];

function parse(text: string): Hsv | null {
  if (/^#?([\da-f]{3}){1,2}$/i.test(text)) return rgbToHsv(hexToRgb(text));
  for (const [pattern, toHsv] of notations) {
    const [, ...numbers] = pattern.exec(text) ?? [];
    if (numbers.length) return toHsv(...(numbers.map(Number) as Numbers)) || null;
  }
  return null;
}

/** Rounds to whole numbers, except for a text that is in HSV already. */
export function parseColorTextToHSV(text: string): Hsv | null {
  const colour = parse(text);
  if (!colour || /^hsv/i.test(text)) return colour;
  return { h: Math.round(colour.h), s: Math.round(colour.s), v: Math.round(colour.v) };
}

export function parseColorTextToHEX(text: string): string | null {
  const colour = parse(text);
  return colour && hsvToHex(colour);
}
