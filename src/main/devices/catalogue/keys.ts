import type { KeyName } from '#common/key-names.ts';
import type { ModelEntry } from './types.ts';

const faceKeysAndDPad = ['CRO', 'CIR', 'SQU', 'TRI', 'Up', 'Under', 'Left', 'Right'] as const;
const shouldersAndCentre = ['L1', 'R1', 'L2', 'R2', 'L3', 'R3', 'Sel', 'Sta'] as const;
const directions = ['Up', 'Under', 'Left', 'Right', 'UpLeft', 'UpRight', 'UnderLeft', 'UnderRight'] as const;
/** The names for the eight directions of the left or the right stick, such as `LSUp`. */
const stickDirections = (stick: 'LS' | 'RS') =>
  directions.map((direction) => `${stick}${direction}` as const);

/**
 * What the keys of a model can be mapped to, in the order in which the pages show it: buttons, the given functions, and
 * `NC`, which does nothing.
 */
export const mappingList = (...functions: ('Mute' | 'Shift')[]): KeyName[] => [
  ...faceKeysAndDPad,
  ...shouldersAndCentre,
  'Camera',
  ...functions,
  'NC',
];

/** The keys that a macro can press, in the order in which the pages show them. */
export const macroMappingList: KeyName[] = [
  ...faceKeysAndDPad,
  'UpLeft',
  'UpRight',
  'DownLeft',
  'DownRight',
  ...shouldersAndCentre,
  ...stickDirections('LS'),
  ...stickDirections('RS'),
  'Camera',
];

/** The keys that players can map. All models have the back buttons `FL1` and `FR1`. Pass any other back buttons. */
export const mappableKeys = (...furtherBackButtons: KeyName[]): KeyName[] => [
  'CRO',
  'CIR',
  'SQU',
  'TRI',
  'L1',
  'L2',
  'L3',
  'R1',
  'R2',
  'R3',
  'Up',
  'Under',
  'Left',
  'Right',
  'FL1',
  'FR1',
  ...furtherBackButtons,
  'Sel',
  'Sta',
  'Camera',
];

/** Keys that only some models have. Players can map them, too. */
export const extraKeys: KeyName[] = ['Ext1', 'Ext2', 'Ext3', 'Ext4', 'Ext5', 'Ext6', 'Ext7'];

type Labels = NonNullable<ModelEntry['Mapping']>;

/** What the pages call the keys that most models have. The pictures of the keys have the same names. */
export const keyLabels: Labels = {
  DPad: 'DPad',
  LS: 'LS',
  RS: 'RS',
  Up: 'Up',
  Left: 'Left',
  Under: 'Under',
  Right: 'Right',
  L1: 'LB',
  L2: 'LT',
  L3: 'LSB',
  FL1: 'L4',
  R1: 'RB',
  R2: 'RT',
  R3: 'RSB',
  FR1: 'R4',
  TRI: 'Y',
  CIR: 'B',
  CRO: 'A',
  SQU: 'X',
  PS: 'Home',
  Sel: 'View',
  Sta: 'Menu',
  Camera: 'Capture',
  Fake: 'Macro',
  Keyboard: 'Keyboard',
  Mute: 'Mute',
  Shift: 'Shift',
  NC: 'NC',
};

/** What the pages call the directions of the sticks. */
export const stickLabels: Labels = {
  LSLeft: 'LSLeft',
  LSRight: 'LSRight',
  LSUp: 'LSUp',
  LSUnder: 'LSUnder',
  RSLeft: 'RSLeft',
  RSRight: 'RSRight',
  RSUp: 'RSUp',
  RSUnder: 'RSUnder',
};

/** What the pages call the directions of the sticks, by the native library's names for them. */
export const nativeStickLabels: Labels = {
  InnerLStickLeft: 'LSLeft',
  InnerLStickRight: 'LSRight',
  InnerLStickUp: 'LSUp',
  InnerLStickDown: 'LSUnder',
  InnerRStickLeft: 'RSLeft',
  InnerRStickRight: 'RSRight',
  InnerRStickUp: 'RSUp',
  InnerRStickDown: 'RSUnder',
};

/** What the pages call the diagonal directions of the sticks, which only some models have. */
export const nativeDiagonalLabels: Labels = {
  InnerLStickUpLeft: 'LSUpLeft',
  InnerLStickUpRight: 'LSUpRight',
  InnerLStickDownLeft: 'LSUnderLeft',
  InnerLStickDownRight: 'LSUnderRight',
  InnerRStickUpLeft: 'RSUpLeft',
  InnerRStickUpRight: 'RSUpRight',
  InnerRStickDownLeft: 'RSUnderLeft',
  InnerRStickDownRight: 'RSUnderRight',
};

/** What the pages call the extra keys of some models, by the native library's names for them. */
export const nativeExtraLabels: Labels = {
  T1: 'T1',
  T2: 'T2',
  T3: 'T3',
  C1: 'C1',
  C2: 'C2',
  C3: 'C3',
  C4: 'C4',
};
