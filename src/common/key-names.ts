/** The words of a text as a type: for `'L1 L2'`, this is `'L1' | 'L2'`. */
type WordsOf<Text extends string, Words extends string = never> = Text extends `${infer Word} ${infer Rest}`
  ? WordsOf<Rest, Words | Word>
  : Words | Text;
type WordTable<Text extends string> = { readonly [Word in WordsOf<Text>]: Word };

/** Returns a table in which each word has itself as its value: `words('L1 L2')` is `{ L1: 'L1', L2: 'L2' }`. */
const words = <const Text extends string>(text: Text): WordTable<Text> =>
  Object.fromEntries(text.split(' ').map((word) => [word, word])) as WordTable<Text>;

/**
 * The names of all keys. Profiles contain the values, not the names of the members here. Only the names of keyboard and
 * mouse keys have an underscore.
 */
export const KeyNames = Object.freeze({
  Button: Object.freeze({
    ...words('L1 L2 L3 FL1 FL2 FL3 Ltarget R1 R2 R3 FR1 FR2 FR3 Lagile DPad LS RS Up Left Under Right'),
    ...words('SQU CRO CIR TRI LeftPedal RightPedal PS Sel Sta Camera ExtraLSB ExtraRSB'),
    ...words('LSUp LSUnder LSLeft LSRight RSUp RSUnder RSLeft RSRight'),
    ...words('NC Fake Mute Shift More Function TouchPad Option'),

    ...words('KB_ESC KB_F1 KB_F2 KB_F3 KB_F4 KB_F5 KB_F6 KB_F7 KB_F8 KB_F9 KB_F10 KB_F11 KB_F12'),
    ...words('KB_BACKQUOTE KB_1 KB_2 KB_3 KB_4 KB_5 KB_6 KB_7 KB_8 KB_9 KB_0 KB_DEC KB_ADD KB_BACKSPACE'),
    ...words('KB_TAB KB_Q KB_W KB_E KB_R KB_T KB_Y KB_U KB_I KB_O KB_P KB_LBRACKETS KB_RBRACKETS'),
    ...words('KB_BACKSLASH KB_CAPSLOCK KB_A KB_S KB_D KB_F KB_G KB_H KB_J KB_K KB_L KB_SEMI KB_QUOTE'),
    ...words('KB_ENTER KB_LSHIFT KB_Z KB_X KB_C KB_V KB_B KB_N KB_M KB_COMMA KB_DOT KB_SLASH KB_RSHIFT'),
    ...words('KB_LCTRL KB_WIN KB_LALT KB_SPACE KB_RALT KB_RCTRL'),
    KB_INSERT: 'KB_NUM_INSERT',
    KB_HOME: 'KB_NUM_HOME',
    KB_PGUP: 'KB_NUM_PGUP',
    KB_DELETE: 'KB_NUM_DELETE',
    KB_END: 'KB_NUM_END',
    KB_PGDN: 'KB_NUM_PGDN',
    KB_UP: 'KB_NUM_UP',
    KB_DOWN: 'KB_NUM_DOWN',
    KB_LEFT: 'KB_NUM_LEFT',
    KB_RIGHT: 'KB_NUM_RIGHT',
    ...words('KB_NUM_LOCK KB_NUM_DIV KB_NUM_MUL KB_NUM_DEC KB_NUM_ADD KB_NUM_DOT KB_NUM_ENTER KB_NUM_0'),
    ...words('KB_NUM_1 KB_NUM_2 KB_NUM_3 KB_NUM_4 KB_NUM_5 KB_NUM_6 KB_NUM_7 KB_NUM_8 KB_NUM_9'),
    KB_PLAY: 'KB_NUM_PLAY',
    KB_STOP: 'KB_NUM_STOP',
    KB_NEXT: 'KB_NUM_NEXT',
    KB_PREV: 'KB_NUM_PREV',
    KB_MUTE: 'KB_NUM_MUTE',
    KB_VOLUP: 'KB_NUM_VOL_UP',
    KB_VOLDOWN: 'KB_NUM_VOL_DOWN',
    KB_MICMUTE: 'KB_NUM_MIC_MUTE',

    ...words('MS_LEFT_CLICK MS_MID_CLICK MS_RIGHT_CLICK MS_BUTTON4 MS_BUTTON5 MS_WHEEL_UP MS_WHEEL_DOWN'),
    ...words('Ext1 Ext2 Ext3 Ext4 Ext5 Ext6 Ext7 Ext8 Ext9 Ext10'),
    ...words('Ext11 Ext12 Ext13 Ext14 Ext15 Ext16 Ext17 Ext18 Ext19 Ext20'),
    ...words('LSUpLeft LSUpRight LSUnderLeft LSUnderRight RSUpLeft RSUpRight RSUnderLeft RSUnderRight'),
    ...words('UpLeft UpRight'),
    UnderLeft: 'DownLeft',
    UnderRight: 'DownRight',
  }),
  /** The names of the sticks, which are the members of `Sticks` in a profile. */
  Stick: Object.freeze(words('Left Right')),
  /** The members of `Motion`, in profiles that have two groups of gyro settings. */
  Motion: Object.freeze(words('Aim Tilt')),
  /** The codes for what a stick acts as: the left stick, the right one, or a wheel. */
  StickMapDefine: Object.freeze({
    PROFILE_INDEX_LSTICK: 1,
    PROFILE_INDEX_RSTICK: 2,
    PROFILE_INDEX_WHEEL: 3,
  }),
} as const);

export type KeyName = (typeof KeyNames.Button)[keyof typeof KeyNames.Button];
