import type { KeyName } from '#common/key-names.ts';
import type { ModelEntry } from './types.ts';

const faceKeysAndDPad = ['CRO', 'CIR', 'SQU', 'TRI', 'Up', 'Under', 'Left', 'Right'] as const;
const shouldersAndCentre = ['L1', 'R1', 'L2', 'R2', 'L3', 'R3', 'Sel', 'Sta'] as const;
const stickDirections = (stick: 'LS' | 'RS') =>
  (['Up', 'Under', 'Left', 'Right', 'UpLeft', 'UpRight', 'UnderLeft', 'UnderRight'] as const).map(
    (direction) => `${stick}${direction}` as const,
  );

/** What a key can be mapped to: buttons, and these functions if the model has them. */
export const mappingList = (...functions: ('Mute' | 'Shift')[]): KeyName[] => [
  ...faceKeysAndDPad,
  ...shouldersAndCentre,
  'Camera',
  ...functions,
  'NC',
];

/** The keys that a macro can press. */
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

/** The keys that can be mapped, with the back buttons that the model has besides the first two. */
export const canMappingKeys = (...backButtons: KeyName[]): KeyName[] => [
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
  ...backButtons,
  'Sel',
  'Sta',
  'Camera',
];

/** Further keys, which only some models have. */
export const extraKeys: KeyName[] = ['Ext1', 'Ext2', 'Ext3', 'Ext4', 'Ext5', 'Ext6', 'Ext7'];

type Labels = NonNullable<ModelEntry['Mapping']>;

/** How the pages name each key. */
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

/** How the pages name the sticks' directions. */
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

/** The same directions, by the native library's names. */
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

export const nativeExtraLabels: Labels = {
  T1: 'T1',
  T2: 'T2',
  T3: 'T3',
  C1: 'C1',
  C2: 'C2',
  C3: 'C3',
  C4: 'C4',
};
