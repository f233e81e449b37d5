import { KEY_SIZE, roundCap, shapedCaps, squareCap, type KeyCap } from './key-caps.ts';
import { signOf, type KeySign } from './key-signs.ts';

interface KeyGlyph extends KeySign {
  cap: KeyCap;
  textSize: number;
}

/** Only the names of keyboard and mouse keys contain an underscore, as in "KB_A" and "MS_BUTTON4". */
const isKeyboardOrMouseKey = (name: string): boolean => name.includes('_');

const symbols: Readonly<Record<string, string>> = {
  KB_BACKQUOTE: '`',
  KB_DEC: '-',
  // This key is named after the "+" that it types with Shift.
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

/** The text on a key: "A" for "KB_A", and "Enter" for "KB_ENTER". */
export function keyText(name: string): string {
  if (!isKeyboardOrMouseKey(name)) return name;
  if (symbols[name]) return symbols[name];
  const word = name.slice(name.lastIndexOf('_') + 1);
  return word.charAt(0) + word.slice(1).toLowerCase();
}

/** The font size of a key's text, by the number of letters. Longer texts have `LONG_TEXT_SIZE`. */
const textSizes = [17, 17, 14, 12];
const LONG_TEXT_SIZE = 10.5;
/** The average width of a letter, as a share of the font size. */
const LETTER_WIDTH = 0.6;
/** The space on both sides of a key's text together. */
const TEXT_MARGINS = 12;

/** How a key is drawn: its outline (the cap), with a sign or a text on it. A long text makes the cap wider. */
export function glyphOf(name: string): KeyGlyph {
  const sign = signOf(name) ?? { text: keyText(name) };
  const letterCount = sign.text?.length ?? 0;
  const textSize = textSizes[letterCount] ?? LONG_TEXT_SIZE;
  const textWidth = Math.round(letterCount * textSize * LETTER_WIDTH);
  const keyWidth = Math.max(KEY_SIZE, textWidth + TEXT_MARGINS);
  const usualCap = isKeyboardOrMouseKey(name) ? squareCap(keyWidth) : roundCap(keyWidth);
  return { ...sign, cap: shapedCaps[name] ?? usualCap, textSize };
}
