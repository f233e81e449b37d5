import { codeTable, type CodeRun } from '../../drivers/encoding/code-table.ts';

/** The name that stands for no key. */
export const NO_KEY = 'NC';

/** Keys with the same codes in both builds. The number is the code of a row's first key. The next codes follow. */
const sharedRuns: CodeRun[] = [
  [0, 'CIR CRO TRI SQU L1 L2 L3 R1 R2 R3 Sel Sta Left Right Up Under'],
  [24, 'OuterLStickLeft OuterLStickRight OuterLStickUp OuterLStickDown'],
  [28, 'OuterRStickLeft OuterRStickRight OuterRStickUp OuterRStickDown'],
  [32, 'GyroLeft GyroRight GyroUp GyroDown FL1 FR1 T1 T2 T3 C1 C2 C3 C4 Camera'],
];

/**
 * The codes of a controller's keys. The directions of a stick have different names in macros and in mappings, so each
 * of their codes has two names.
 */
export const keyCodes = {
  build1: codeTable(
    ...sharedRuns,
    [16, 'InnerLStickLeft InnerLStickRight InnerLStickUp InnerLStickDown'],
    [20, 'InnerRStickLeft InnerRStickRight InnerRStickUp InnerRStickDown'],
    [16, 'LSLeft LSRight LSUp LSUnder RSLeft RSRight RSUp RSUnder'],
  ),
  build2: codeTable(
    ...sharedRuns,
    [239, 'InnerLStickLeft InnerLStickUpLeft InnerLStickUp InnerLStickUpRight'],
    [243, 'InnerLStickRight InnerLStickDownRight InnerLStickDown InnerLStickDownLeft'],
    [247, 'InnerRStickLeft InnerRStickUpLeft InnerRStickUp InnerRStickUpRight'],
    [251, 'InnerRStickRight InnerRStickDownRight InnerRStickDown InnerRStickDownLeft'],
    [239, 'LSLeft LSUpLeft LSUp LSUpRight LSRight LSUnderRight LSUnder LSUnderLeft'],
    [247, 'RSLeft RSUpLeft RSUp RSUpRight RSRight RSUnderRight RSUnder RSUnderLeft'],
    [255, NO_KEY],
  ),
};

/** The codes of keyboard keys, as in the USB standard. */
const keyboardRuns: CodeRun[] = [
  [4, 'KB_A KB_B KB_C KB_D KB_E KB_F KB_G KB_H KB_I KB_J KB_K KB_L KB_M'],
  [17, 'KB_N KB_O KB_P KB_Q KB_R KB_S KB_T KB_U KB_V KB_W KB_X KB_Y KB_Z'],
  [30, 'KB_1 KB_2 KB_3 KB_4 KB_5 KB_6 KB_7 KB_8 KB_9 KB_0'],
  [40, 'KB_ENTER KB_ESC KB_BACKSPACE KB_TAB KB_SPACE KB_DEC KB_ADD KB_LBRACKETS KB_RBRACKETS KB_BACKSLASH'],
  [51, 'KB_SEMI KB_QUOTE KB_BACKQUOTE KB_COMMA KB_DOT KB_SLASH KB_CAPSLOCK'],
  [58, 'KB_F1 KB_F2 KB_F3 KB_F4 KB_F5 KB_F6 KB_F7 KB_F8 KB_F9 KB_F10 KB_F11 KB_F12'],
  [73, 'KB_NUM_INSERT KB_NUM_HOME KB_NUM_PGUP KB_NUM_DELETE KB_NUM_END KB_NUM_PGDN'],
  [79, 'KB_NUM_RIGHT KB_NUM_LEFT KB_NUM_DOWN KB_NUM_UP'],
  [83, 'KB_NUM_LOCK KB_NUM_DIV KB_NUM_MUL KB_NUM_DEC KB_NUM_ADD KB_NUM_ENTER'],
  [89, 'KB_NUM_1 KB_NUM_2 KB_NUM_3 KB_NUM_4 KB_NUM_5 KB_NUM_6 KB_NUM_7 KB_NUM_8 KB_NUM_9 KB_NUM_0'],
  [99, 'KB_NUM_DOT'],
  [224, 'KB_LCTRL KB_LSHIFT KB_LALT KB_WIN KB_RCTRL KB_RSHIFT KB_RALT'],
];
export const keyboardCodes = codeTable(...keyboardRuns);
/** For a key that is mapped to the keyboard and the mouse wheel at once: the wheel is stored like a keyboard key. */
export const keyboardAndWheelCodes = codeTable(...keyboardRuns, [1, 'MS_WHEEL_UP'], [255, 'MS_WHEEL_DOWN']);

/** Keys that are stored as the bits of a byte. The first has the lowest bit. Both Windows keys have the same name. */
export const keysByBit = {
  modifiers: 'KB_LCTRL KB_LSHIFT KB_LALT KB_WIN KB_RCTRL KB_RSHIFT KB_RALT KB_WIN'.split(' '),
  mouseButtons: 'MS_LEFT_CLICK MS_RIGHT_CLICK MS_MID_CLICK MS_BUTTON5 MS_BUTTON4'.split(' '),
  mediaKeys: [
    'KB_NUM_MUTE',
    'KB_NUM_VOL_DOWN',
    'KB_NUM_VOL_UP',
    'KB_NUM_MIC_MUTE',
    'KB_NUM_PLAY',
    'KB_NUM_PREV',
    'KB_NUM_STOP',
    'KB_NUM_NEXT',
  ],
};
