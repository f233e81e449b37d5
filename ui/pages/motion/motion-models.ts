import { rowsFor } from '#common/models.ts';
import type { ModelWith } from '#ui/core/tables/pages.ts';
import { ByThemes, type EditionLayout } from '#ui/widgets/pictures/edition-layouts.ts';
import { LEFT_STICK, MOUSE, RIGHT_STICK, WHEEL, type Option } from '../settings-frame/options.ts';
import { activations } from './motion-options.ts';

/** Aim is for shooting: the output returns to its centre by itself. Tilt is for steering, and doesn't. */
export type Mode = 'Aim' | 'Tilt';

/** The field that stores the speed of an output. Which one that is depends on the model. */
type SpeedField = 'mouseDpi' | 'stickSensitivity' | 'stickSensitivityX';

export interface MotionModel {
  /** Both modes share their settings, and one of them is chosen. Otherwise, each mode has its own settings. */
  isShared?: boolean;
  /** The options for when the gyro is active, in the order in which presses step through them. */
  activations: readonly Option[];
  /** The keys that can activate the gyro. */
  keys: readonly string[];
  /** Up to three keys can be chosen, not only one. */
  hasManyKeys: boolean;
  /** Touch-sensitive places that can activate the gyro, too. Only the overview offers them. */
  touchKeys?: readonly string[];
  /** The values of `outputType` that the gyro can have: what it can act as. */
  outputs: readonly number[];
  /** The gyro can't be without an output: if the controller reports none, it acts as the right stick. */
  alwaysHasOutput?: boolean;
  /** Where profiles keep the speed of a gyro that acts as a mouse. */
  mouseSpeed?: SpeedField;
  /** Where profiles keep the speed of a gyro that acts as a stick, and the modes that have such a speed. */
  stickSpeed?: { name: SpeedField; modes: readonly Mode[] };
  /** The sideways output of yaw and that of roll can be reversed separately. */
  hasYaw: boolean;
  /** The modes whose settings have tooltips. */
  tips: readonly Mode[];
  /** Activating Aim also deactivates Tilt on the overview, which doesn't show Tilt. The motion page always does so. */
  endsTilt?: boolean;
  /** The parts of the picture that show the sticks. Some editions have their own in `ByThemes`. */
  views: EditionLayout['Motion'];
}

const commonKeysAnd = (moreKeys: string): string[] =>
  `Up Left Under Right L1 L2 L3 FL1 R1 R2 R3 FR1 CRO CIR SQU TRI ${moreKeys}`.split(' ');

const views = (left: string, right: string): MotionModel['views'] => ({
  LeftStick: { ViewBox: left },
  RightStick: { ViewBox: right },
});
const levelSticks = views('325 214 232 232', '472 214 232 232');

const bothModes: readonly Mode[] = ['Aim', 'Tilt'];
const allOutputs = [LEFT_STICK, RIGHT_STICK, WHEEL, MOUSE];

const V6: MotionModel = {
  activations: activations.holdFirst,
  keys: commonKeysAnd('Sel Sta NC'),
  hasManyKeys: false,
  outputs: allOutputs,
  mouseSpeed: 'mouseDpi',
  hasYaw: false,
  tips: ['Aim'],
  views: views('278 155 232 232', '460 228 232 232'),
};

const newer: MotionModel = {
  ...V6,
  keys: commonKeysAnd('FL2 FR2 Sel Sta NC'),
  hasManyKeys: true,
  stickSpeed: { name: 'stickSensitivity', modes: ['Aim'] },
  hasYaw: true,
  tips: bothModes,
};

const withSharedSettings: MotionModel = {
  ...V6,
  isShared: true,
  activations: activations.toggleFirst,
  keys: commonKeysAnd('Sel Sta T1 T2 T3 C1 C2 C3 C4'),
  mouseSpeed: 'stickSensitivityX',
  tips: bothModes,
  views: levelSticks,
};

const P6S: MotionModel = {
  ...newer,
  activations: [0, 2, 1, 3].map((value) => activations.toggleFirst[value]!),
  keys: V6.keys,
  alwaysHasOutput: true,
  stickSpeed: { name: 'stickSensitivity', modes: bothModes },
  endsTilt: true,
  views: views('272 161 232 232', '461 226 232 232'),
};

export const motionModels = rowsFor<ModelWith<'motion'>, MotionModel>({
  V6,
  V7: newer,
  Z9CE: {
    ...newer,
    keys: commonKeysAnd('Sel Sta Ext1 Ext2 Ext3 Ext4 Ext5 Ext6 Ext7'),
    touchKeys: ['Ext8', 'Ext9'],
    views: levelSticks,
  },
  H5ProCE: { ...newer, alwaysHasOutput: true, views: ByThemes['H5ProCE/H5Pro']!.Motion },
  W4_8K: {
    ...newer,
    keys: commonKeysAnd('FL2 FR2 FL3 FR3 Sel Sta NC'),
    alwaysHasOutput: true,
    views: ByThemes['W4_8K/Black']!.Motion,
  },
  Solvanta: { ...withSharedSettings, outputs: [LEFT_STICK, RIGHT_STICK, WHEEL], mouseSpeed: undefined },
  Z9Pro: withSharedSettings,
  Z8MPro: {
    ...withSharedSettings,
    keys: commonKeysAnd('Sel Sta'),
    views: views('272 160 232 232', '461 226 232 232'),
  },
  P6S,
  Z9XS: {
    ...P6S,
    hasManyKeys: false,
    outputs: [LEFT_STICK, RIGHT_STICK, MOUSE],
    alwaysHasOutput: false,
    stickSpeed: { name: 'mouseDpi', modes: bothModes },
    tips: [],
    views: views('339 228 202 202', '486 228 202 202'),
  },
});
