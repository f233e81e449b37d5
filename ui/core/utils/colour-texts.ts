import { hexToRgb, rgbToHsv, type Hsv } from '#common/colours.ts';
import { hslToHsv, hsvToHex, isValidHSL, isValidRGB } from './colours.ts';

type Parts = [number, number, number];

const inBrackets = (name: string, part: string, percent = ''): RegExp =>
  new RegExp(`^${name}\\(\\s*(${part})\\s*,\\s*(${part})${percent}\\s*,\\s*(${part})${percent}\\s*\\)$`, 'i');
const decimal = '[-+]?(?:\\d*\\.)?\\d+';

/** How a colour can be written. Nothing comes of values that there are not. */
const forms: readonly [form: RegExp, read: (...parts: Parts) => Hsv | false][] = [
  [inBrackets('hsv', decimal, '%'), (h, s, v) => isValidHSL(h, s, v) && { h, s, v }],
  [inBrackets('hsl', decimal, '%'), (h, s, l) => isValidHSL(h, s, l) && hslToHsv({ h, s, l })],
  [inBrackets('rgb', '[-+]?\\d+'), (R, G, B) => isValidRGB(R, G, B) && rgbToHsv({ R, G, B })],
];

function parse(text: string): Hsv | null {
  if (/^#?([\da-f]{3}){1,2}$/i.test(text)) return rgbToHsv(hexToRgb(text));
  for (const [form, read] of forms) {
    const [, ...parts] = form.exec(text) ?? [];
    if (parts.length) return read(...(parts.map(Number) as Parts)) || null;
  }
  return null;
}

/** In whole numbers, unless the text itself has others. */
export function parseColorTextToHSV(text: string): Hsv | null {
  const colour = parse(text);
  if (!colour || /^hsv/i.test(text)) return colour;
  return { h: Math.round(colour.h), s: Math.round(colour.s), v: Math.round(colour.v) };
}

export function parseColorTextToHEX(text: string): string | null {
  const colour = parse(text);
  return colour && hsvToHex(colour);
}
