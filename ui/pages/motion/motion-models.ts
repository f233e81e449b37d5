import { modelTableFor, addModelFacts } from '#common/models.ts';
import type { ResponseKind } from '#ui/core/sections/response.ts';
import { stickResponses } from '#ui/core/sections/stick-responses.ts';
import type { ModelWithPage } from '#ui/core/tables/pages.ts';
import { ByThemes, type EditionLayout } from '#ui/widgets/pictures/edition-layouts.ts';
import { LEFT_STICK, MOUSE, RIGHT_STICK, WHEEL, type Option } from '../settings-frame/options.ts';
import { activations } from './motion-options.ts';

/** How the gyro works. In the mode "Aim", for shooting, the output returns to its centre by itself. */
export type Mode = 'Aim' | 'Tilt';

/** The field of a profile that holds the speed of an output. It differs between models. */
type SpeedField = 'mouseDpi' | 'stickSensitivity' | 'stickSensitivityX';

interface MotionOptions {
  /** The player chooses one mode, and both have the same settings. By default, each mode has its own settings. */
  modesShareSettings?: boolean;
  /** What can activate the gyro, in the order in which presses step through the options. */
  activations: readonly Option[];
  keys: readonly string[];
  /** The player can choose up to three keys, not only one. */
  allowsSeveralKeys: boolean;
  /** Touch-sensitive keys, which only the overview offers. */
  touchKeys?: readonly string[];
  /** The outputs that the player can choose, as values of `outputType`. */
  outputs: readonly number[];
  alwaysHasOutput?: boolean;
  /** The field with the speed of the mouse. Undefined if that can't be set. */
  mouseSpeed?: SpeedField;
  /** The field with the speed of a stick, and the modes in which it can be set. */
  stickSpeed?: { name: SpeedField; modes: readonly Mode[] };
  /** Yaw and roll both move the output sideways, and the player can reverse each of them separately. */
  hasYaw: boolean;
  /** The modes whose settings have tooltips. */
  tips: readonly Mode[];
  /** On the overview, activating "Aim" deactivates "Tilt". On the motion page, this is always so. */
  endsTilt?: boolean;
  /** The parts of the picture that show the sticks. Some editions have their own in `ByThemes`. */
  views: EditionLayout['Motion'];
}

export type MotionModel = MotionOptions & ResponseKind;

/** The keys of all models and some more, whose names are separated by spaces. */
function commonKeysAnd(moreKeys: string): string[] {
  return `Up Left Under Right L1 L2 L3 FL1 R1 R2 R3 FR1 CRO CIR SQU TRI ${moreKeys}`.split(' ');
}

const views = (left: string, right: string): MotionOptions['views'] => ({
  LeftStick: { ViewBox: left },
  RightStick: { ViewBox: right },
});
const levelSticks = views('325 214 232 232', '472 214 232 232');

const bothModes: readonly Mode[] = ['Aim', 'Tilt'];
const allOutputs = [LEFT_STICK, RIGHT_STICK, WHEEL, MOUSE];

const V6: MotionOptions = {
  activations: activations.holdFirst,
  keys: commonKeysAnd('Sel Sta NC'),
  allowsSeveralKeys: false,
  outputs: allOutputs,
  mouseSpeed: 'mouseDpi',
  hasYaw: false,
  tips: ['Aim'],
  views: views('278 155 232 232', '460 228 232 232'),
};

const newer: MotionOptions = {
  ...V6,
  keys: commonKeysAnd('FL2 FR2 Sel Sta NC'),
  allowsSeveralKeys: true,
  stickSpeed: { name: 'stickSensitivity', modes: ['Aim'] },
  hasYaw: true,
  tips: bothModes,
};

const withSharedSettings: MotionOptions = {
  ...V6,
  modesShareSettings: true,
  activations: activations.toggleFirst,
  keys: commonKeysAnd('Sel Sta T1 T2 T3 C1 C2 C3 C4'),
  mouseSpeed: 'stickSensitivityX',
  tips: bothModes,
  views: levelSticks,
};

const P6S: MotionOptions = {
  ...newer,
  // Presses step through "hold" before "toggle", although the controller stores them the other way round.
  activations: [0, 2, 1, 3].map((value) => activations.toggleFirst[value]!),
  keys: V6.keys,
  alwaysHasOutput: true,
  stickSpeed: { name: 'stickSensitivity', modes: bothModes },
  endsTilt: true,
  views: views('272 161 232 232', '461 226 232 232'),
};

export const motionModels = addModelFacts(
  modelTableFor<ModelWithPage<'motion'>, MotionOptions>({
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
      allowsSeveralKeys: false,
      outputs: [LEFT_STICK, RIGHT_STICK, MOUSE],
      alwaysHasOutput: false,
      stickSpeed: { name: 'mouseDpi', modes: bothModes },
      tips: [],
      views: views('339 228 202 202', '486 228 202 202'),
    },
  }),
  (name) => stickResponses[name],
);
