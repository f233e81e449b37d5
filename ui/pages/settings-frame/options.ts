import type { MessageKey } from '#ui/locales/i18n.ts';

/** Presses on a button step through its options. The button shows the option's icon, or else its text. */
export interface Option {
  /** What profiles store for this option. */
  value: number;
  icon?: string;
  text?: MessageKey;
  tips?: MessageKey;
}

/** What profiles store in place of a key's name. */
export const NO_KEY = 'NC';

// The values of `outputType`: what a stick or the gyro controls.
export const LEFT_STICK = 1;
export const RIGHT_STICK = 2;
/** A wheel presses a key for each direction. */
export const WHEEL = 3;
export const MOUSE = 4;

export const outputs: readonly Option[] = [
  { value: LEFT_STICK, icon: 'common/basic/LeftStick', tips: 'MotionOutputLeftStickTips' },
  { value: RIGHT_STICK, icon: 'common/basic/RightStick', tips: 'MotionOutputRightStickTips' },
  { value: WHEEL, icon: 'common/basic/Wheel', tips: 'MotionOutputDpadTips' },
  { value: MOUSE, icon: 'common/basic/Mouse', tips: 'MotionOutputMouseTips' },
];
