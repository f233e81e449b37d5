import type { Option } from '../settings-frame/options.ts';

type Look = Omit<Option, 'value'>;

/** Stored as their places in the list. */
const optionsOf = (...looks: Look[]): readonly Option[] => looks.map((look, value) => ({ ...look, value }));

const off: Look = { text: 'ActivateOff', tips: 'MotionActivateOffTips' };
const hold: Look = { text: 'ActivateByButton', tips: 'MotionActivateByButtonTips' };
const toggle: Look = { text: 'ActivateByToggle', tips: 'MotionActivateByToggleTips' };
const always: Look = { text: 'ActivateAllways', tips: 'MotionActivateAllwaysTips' };

/** When the gyro works. Models don't agree on what the numbers stand for. */
export const activations = {
  holdFirst: optionsOf(off, hold, toggle, always),
  toggleFirst: optionsOf(off, toggle, hold, always),
};

export const modes = optionsOf({ text: 'Aim', tips: 'AimTips' }, { text: 'Tilt', tips: 'TiltTips' });

/** What moves the output to the side. */
export const orientations = optionsOf(
  { icon: 'common/basic/orientation-yaw', tips: 'MotionOrientationYawTips' },
  { icon: 'common/basic/orientation-roll', tips: 'MotionOrientationRollTips' },
  { icon: 'common/basic/orientation-combine', tips: 'MotionOrientationYawRollTips' },
);
