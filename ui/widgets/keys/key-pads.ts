import { keyText } from './key-glyph.ts';

interface PadKey {
  /** The key's name in profiles. Undefined for a gap between two keys. */
  name?: string;
  legend: string;
  /** The width of the key, in quarters of a normal key. */
  width: number;
  rows: number;
}

export interface KeyPadLayout {
  /** The width of a whole row, in quarters of a normal key. */
  width: number;
  /** The keys in reading order. When a row is full, the next key begins a new row. */
  keys: readonly PadKey[];
}

/** The texts of keys on which the pads show something else than `keyText` returns. */
const legends: Readonly<Record<string, string>> = {
  KB_CAPSLOCK: 'Caps',
  KB_LSHIFT: 'Shift',
  KB_RSHIFT: 'Shift',
  KB_LCTRL: 'Ctrl',
  KB_RCTRL: 'Ctrl',
  KB_LALT: 'Alt',
  KB_RALT: 'Alt',
  KB_NUM_INSERT: 'Ins',
  KB_NUM_DELETE: 'Del',
  KB_NUM_PGUP: 'PgUp',
  KB_NUM_PGDN: 'PgDn',
  KB_NUM_LOCK: 'Num',
};

/**
 * Reads a list of keys. "TAB:6" is 6 quarters of a normal key wide, "ADD:4x2" is 4 quarters wide and 2 rows high, and
 * "-" is a gap. The names in profiles begin with `namePrefix`, such as "KB_".
 */
function parseKeys(namePrefix: string, text: string): PadKey[] {
  const words = text.match(/\S+/g)!;
  return words.map((word) => {
    const [key, quarters = 4, rows = 1] = word.split(/[:x]/);
    const size = { width: Number(quarters), rows: Number(rows) };
    const isGap = key === '-';
    if (isGap) return { legend: '', ...size };
    const name = namePrefix + key;
    return { name, legend: legends[name] ?? keyText(name), ...size };
  });
}

export const keyboard: KeyPadLayout = {
  width: 60,
  keys: parseKeys(
    'KB_',
    `ESC -:4 F1 F2 F3 F4 -:2 F5 F6 F7 F8 -:2 F9 F10 F11 F12
     BACKQUOTE 1 2 3 4 5 6 7 8 9 0 DEC ADD BACKSPACE:8
     TAB:6 Q W E R T Y U I O P LBRACKETS RBRACKETS BACKSLASH:6
     CAPSLOCK:7 A S D F G H J K L SEMI QUOTE ENTER:9
     LSHIFT:9 Z X C V B N M COMMA DOT SLASH RSHIFT:11
     LCTRL:6 WIN:5 LALT:5 SPACE:33 RALT:5 RCTRL:6`,
  ),
};

/** The number pad, with the navigation keys on its left and the media keys above. */
export const numPad: KeyPadLayout = {
  width: 30,
  keys: parseKeys(
    'KB_NUM_',
    `MUTE VOL_DOWN VOL_UP -:2 PREV PLAY STOP NEXT
     INSERT HOME PGUP     -:2 LOCK DIV MUL DEC
     DELETE END PGDN      -:2 7 8 9 ADD:4x2
     -:12                 -:2 4 5 6
     -:4 UP -:4           -:2 1 2 3 ENTER:4x2
     LEFT DOWN RIGHT      -:2 0:8 DOT`,
  ),
};
