import { rowsFor } from '#common/models.ts';
import type { ModelWith } from '#ui/core/tables/pages.ts';
import { ByThemes, type EditionLayout } from '#ui/widgets/pictures/edition-layouts.ts';
import { MOUSE, WHEEL, type Option } from '../settings-frame/options.ts';
import { activations } from './motion-options.ts';

/** For shooting, where the controller finds back to its middle, and for steering. */
export type Mode = 'Aim' | 'Tilt';

type Speed = 'mouseDpi' | 'stickSensitivity' | 'stickSensitivityX';

export interface MotionModel {
  /** Both modes share their settings, and one of them is chosen. Otherwise each has its own. */
  isShared?: boolean;
  /** When the gyro works, in the order in which a press steps through. */
  activations: readonly Option[];
  /** The keys that can switch it on. */
  keys: readonly string[];
  /** Up to three of them do. */
  hasManyKeys: boolean;
  /** Places that feel a finger. Only the overview offers them too. */
  touchKeys?: readonly string[];
  /** What it can act as. */
  outputs: readonly number[];
  /** It always acts as something: nothing stands for the right stick. */
  hasOutput?: boolean;
  /** Where its speed is stored, for a mouse and for a stick. */
  mouseSpeed?: Speed;
  stickSpeed?: { name: Speed; modes: readonly Mode[] };
  /** Its two ways to the side are reversed one by one. */
  hasYaw: boolean;
  /** Where the settings explain themselves. */
  tips: readonly Mode[];
  /** On the overview, which shows no tilting, switching aiming on switches that off. Pages always do. */
  endsTilt?: boolean;
  /** The parts of the picture that show the sticks, for editions that don't name their own. */
  views: EditionLayout['Motion'];
}

const keysWith = (more: string): string[] =>
  `Up Left Under Right L1 L2 L3 FL1 R1 R2 R3 FR1 CRO CIR SQU TRI ${more}`.split(' ');

const views = (left: string, right: string): MotionModel['views'] => ({
  LeftStick: { ViewBox: left },
  RightStick: { ViewBox: right },
});
const levelSticks = views('325 214 232 232', '472 214 232 232');

const both: readonly Mode[] = ['Aim', 'Tilt'];
const all = [1, 2, WHEEL, MOUSE];

const V6: MotionModel = {
  activations: activations.holdFirst,
  keys: keysWith('Sel Sta NC'),
  hasManyKeys: false,
  outputs: all,
  mouseSpeed: 'mouseDpi',
  hasYaw: false,
  tips: ['Aim'],
  views: views('278 155 232 232', '460 228 232 232'),
};

const newer: MotionModel = {
  ...V6,
  keys: keysWith('FL2 FR2 Sel Sta NC'),
  hasManyKeys: true,
  stickSpeed: { name: 'stickSensitivity', modes: ['Aim'] },
  hasYaw: true,
  tips: both,
};

const shared: MotionModel = {
  ...V6,
  isShared: true,
  activations: activations.toggleFirst,
  keys: keysWith('Sel Sta T1 T2 T3 C1 C2 C3 C4'),
  mouseSpeed: 'stickSensitivityX',
  tips: both,
  views: levelSticks,
};

const P6S: MotionModel = {
  ...newer,
  activations: [0, 2, 1, 3].map((value) => activations.toggleFirst[value]!),
  keys: V6.keys,
  hasOutput: true,
  stickSpeed: { name: 'stickSensitivity', modes: both },
  endsTilt: true,
  views: views('272 161 232 232', '461 226 232 232'),
};

export const motionModels = rowsFor<ModelWith<'motion'>, MotionModel>({
  V6,
  V7: newer,
  Z9CE: {
    ...newer,
    keys: keysWith('Sel Sta Ext1 Ext2 Ext3 Ext4 Ext5 Ext6 Ext7'),
    touchKeys: ['Ext8', 'Ext9'],
    views: levelSticks,
  },
  H5ProCE: { ...newer, hasOutput: true, views: ByThemes['H5ProCE/H5Pro']!.Motion },
  W4_8K: {
    ...newer,
    keys: keysWith('FL2 FR2 FL3 FR3 Sel Sta NC'),
    hasOutput: true,
    views: ByThemes['W4_8K/Black']!.Motion,
  },
  Solvanta: { ...shared, outputs: [1, 2, WHEEL], mouseSpeed: undefined },
  Z9Pro: shared,
  Z8MPro: {
    ...shared,
    keys: keysWith('Sel Sta'),
    views: views('272 160 232 232', '461 226 232 232'),
  },
  P6S,
  Z9XS: {
    ...P6S,
    hasManyKeys: false,
    outputs: [1, 2, MOUSE],
    hasOutput: false,
    stickSpeed: { name: 'mouseDpi', modes: both },
    tips: [],
    views: views('339 228 202 202', '486 228 202 202'),
  },
});
