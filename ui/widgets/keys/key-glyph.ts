import { roundCap, shapedCaps, squareCap, type KeyCap } from './key-caps.ts';
import { signOf, type KeySign } from './key-signs.ts';

/** Everything that the icon of a key consists of. */
interface KeyGlyph extends KeySign {
  cap: KeyCap;
  textSize: number;
}

/** Only keyboard and mouse keys have an underscore in their names. */
const isKeyboardKey = (name: string): boolean => name.includes('_');

/** Keys whose names differ from the symbols on them. */
const symbols: Readonly<Record<string, string>> = {
  KB_BACKQUOTE: '`',
  KB_DEC: '-',
  KB_ADD: '=',
  KB_LBRACKETS: '[',
  KB_RBRACKETS: ']',
  KB_BACKSLASH: '\\',
  KB_SEMI: ';',
  KB_QUOTE: "'",
  KB_COMMA: ',',
  KB_DOT: '.',
  KB_SLASH: '/',
  KB_NUM_DIV: '/',
  KB_NUM_MUL: '*',
  KB_NUM_DEC: '-',
  KB_NUM_ADD: '+',
  KB_NUM_DOT: '.',
};

/** The text on a key that has no drawn sign. */
export function keyText(name: string): string {
  if (!isKeyboardKey(name)) return name;
  if (symbols[name]) return symbols[name];
  const word = name.slice(name.lastIndexOf('_') + 1);
  return word.charAt(0) + word.slice(1).toLowerCase();
}

/** The font sizes of texts with 0, 1, 2 and 3 letters. */
const textSizes = [17, 17, 14, 12];
const LONG_TEXT_SIZE = 10.5;

export function glyphOf(name: string): KeyGlyph {
  const sign = signOf(name) ?? { text: keyText(name) };
  const letters = sign.text?.length ?? 0;
  const textSize = textSizes[letters] ?? LONG_TEXT_SIZE;
  const width = Math.max(36, Math.round(letters * textSize * 0.6) + 12);
  const cap = shapedCaps[name] ?? (isKeyboardKey(name) ? squareCap(width) : roundCap(width));
  return { ...sign, cap, textSize };
}
