import { codeTable, type CodeRun } from '../../drivers/encoding/code-table.ts';

/**
 * Converts the names of keys into the codes that controllers use, and back. An unknown name becomes 0, and an unknown
 * code an empty name.
 */
export interface KeyCodec {
  getKeyMapValue(name: string | undefined): number;
  getButtonKey(code: number): string;
}

/**
 * The keys that all families know. Each row has the code of its first key, and the other keys have the codes after it.
 */
const commonKeys: CodeRun[] = [
  [1, 'Up Under Left Right L1 R1 L3 R3 CRO CIR SQU TRI PS Sel Sta Camera FL1 FR1 L2 R2'],
  [21, 'LSUp LSUnder LSLeft LSRight RSUp RSUnder RSLeft RSRight'],
  [50, 'KB_ESC KB_F1 KB_F2 KB_F3 KB_F4 KB_F5 KB_F6 KB_F7 KB_F8 KB_F9 KB_F10 KB_F11 KB_F12'],
  [63, 'KB_BACKQUOTE KB_1 KB_2 KB_3 KB_4 KB_5 KB_6 KB_7 KB_8 KB_9 KB_0 KB_DEC KB_ADD KB_BACKSPACE'],
  [77, 'KB_TAB KB_Q KB_W KB_E KB_R KB_T KB_Y KB_U KB_I KB_O KB_P KB_LBRACKETS KB_RBRACKETS KB_BACKSLASH'],
  [91, 'KB_CAPSLOCK KB_A KB_S KB_D KB_F KB_G KB_H KB_J KB_K KB_L KB_SEMI KB_QUOTE KB_ENTER'],
  [104, 'KB_LSHIFT KB_Z KB_X KB_C KB_V KB_B KB_N KB_M KB_COMMA KB_DOT KB_SLASH KB_RSHIFT'],
  [116, 'KB_LCTRL KB_WIN KB_LALT KB_SPACE KB_RALT KB_RCTRL'],
  [122, 'KB_NUM_INSERT KB_NUM_HOME KB_NUM_PGUP KB_NUM_DELETE KB_NUM_END KB_NUM_PGDN'],
  [128, 'KB_NUM_UP KB_NUM_DOWN KB_NUM_LEFT KB_NUM_RIGHT'],
  [132, 'KB_NUM_LOCK KB_NUM_DIV KB_NUM_MUL KB_NUM_DEC KB_NUM_ADD KB_NUM_DOT KB_NUM_ENTER'],
  [139, 'KB_NUM_0 KB_NUM_1 KB_NUM_2 KB_NUM_3 KB_NUM_4 KB_NUM_5 KB_NUM_6 KB_NUM_7 KB_NUM_8 KB_NUM_9'],
  [149, 'KB_NUM_PLAY KB_NUM_STOP KB_NUM_NEXT KB_NUM_PREV KB_NUM_VOL_UP KB_NUM_VOL_DOWN KB_NUM_MUTE'],
  [200, 'MS_LEFT_CLICK MS_MID_CLICK MS_RIGHT_CLICK MS_BUTTON5 MS_BUTTON4 MS_WHEEL_UP MS_WHEEL_DOWN'],
  [230, 'Mute Shift'],
  [255, 'NC'],
];

/** The diagonal directions of the D-pad and the sticks. The V6 doesn't know them. */
const diagonals: CodeRun[] = [
  [29, 'RSUnderLeft RSUnderRight'],
  [40, 'UpLeft UpRight DownLeft DownRight LSUpLeft LSUpRight LSUnderLeft LSUnderRight RSUpLeft RSUpRight'],
];

/** Creates a `KeyCodec` from rows of keys. Unlike a code table, it also converts unknown names and codes. */
function keyCodec(...runs: CodeRun[]): KeyCodec {
  const { code, name } = codeTable(...runs);
  return {
    getKeyMapValue: (key = '') => code(key) ?? 0,
    getButtonKey: (value) => name(value) ?? '',
  };
}

export const keyCodecs = {
  V6: keyCodec(...commonKeys),
  Z9CE: keyCodec(...commonKeys, ...diagonals, [31, 'Ext1 Ext2 Ext3 Ext4 Ext5 Ext6 Ext7 Ext8 Ext9']),
  H5ProCE: keyCodec(...commonKeys, ...diagonals, [31, 'FL2 FR2']),
  W4_8K: keyCodec(...commonKeys, ...diagonals, [31, 'FL2 FR2 FL3 FR3']),
};
