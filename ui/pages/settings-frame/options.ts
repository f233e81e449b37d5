import type { MessageKey } from '#ui/locales/i18n.ts';

/** One of the values that a button steps through. It shows its picture, or else its text. */
export interface Option {
  value: number;
  icon?: string;
  text?: MessageKey;
  tips?: MessageKey;
}

export const WHEEL = 3;
export const MOUSE = 4;

/** What a stick or the gyro can be in the game. */
export const outputs: readonly Option[] = [
  { value: 1, icon: 'common/basic/LeftStick', tips: 'MotionOutputLeftStickTips' },
  { value: 2, icon: 'common/basic/RightStick', tips: 'MotionOutputRightStickTips' },
  { value: WHEEL, icon: 'common/basic/Wheel', tips: 'MotionOutputDpadTips' },
  { value: MOUSE, icon: 'common/basic/Mouse', tips: 'MotionOutputMouseTips' },
];
