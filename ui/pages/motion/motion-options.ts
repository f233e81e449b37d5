import type { Option } from '../settings-frame/options.ts';

/** How an option is shown. */
type Look = Omit<Option, 'value'>;

/** Profiles store each of these options as its index in the list. */
const optionsOf = (...looks: Look[]): readonly Option[] => looks.map((look, value) => ({ ...look, value }));

const off: Look = { text: 'ActivateOff', tips: 'MotionActivateOffTips' };
const hold: Look = { text: 'ActivateByButton', tips: 'MotionActivateByButtonTips' };
const toggle: Look = { text: 'ActivateByToggle', tips: 'MotionActivateByToggleTips' };
const always: Look = { text: 'ActivateAllways', tips: 'MotionActivateAllwaysTips' };

/** When the gyro is active. What 1 and 2 stand for depends on the model. */
export const activations = {
  holdFirst: optionsOf(off, hold, toggle, always),
  toggleFirst: optionsOf(off, toggle, hold, always),
};

export const modes = optionsOf({ text: 'Aim', tips: 'AimTips' }, { text: 'Tilt', tips: 'TiltTips' });

/** The rotation of the controller that moves the output sideways. */
export const orientations = optionsOf(
  { icon: 'common/basic/orientation-yaw', tips: 'MotionOrientationYawTips' },
  { icon: 'common/basic/orientation-roll', tips: 'MotionOrientationRollTips' },
  { icon: 'common/basic/orientation-combine', tips: 'MotionOrientationYawRollTips' },
);
