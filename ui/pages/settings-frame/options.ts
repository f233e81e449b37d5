import type { MessageKey } from '#ui/locales/i18n.ts';

/** One of the options that a button steps through. The button shows its icon, or else its text. */
export interface Option {
  value: number;
  icon?: string;
  text?: MessageKey;
  tips?: MessageKey;
}

// The values of `outputType`.
export const LEFT_STICK = 1;
export const RIGHT_STICK = 2;
/** Presses a key for each of four directions. */
export const WHEEL = 3;
export const MOUSE = 4;

/** What a stick or the gyro can act as in the game. */
export const outputs: readonly Option[] = [
  { value: LEFT_STICK, icon: 'common/basic/LeftStick', tips: 'MotionOutputLeftStickTips' },
  { value: RIGHT_STICK, icon: 'common/basic/RightStick', tips: 'MotionOutputRightStickTips' },
  { value: WHEEL, icon: 'common/basic/Wheel', tips: 'MotionOutputDpadTips' },
  { value: MOUSE, icon: 'common/basic/Mouse', tips: 'MotionOutputMouseTips' },
];
