import type { Option } from '../settings-frame/options.ts';

type Look = Omit<Option, 'value'>;

/** Profiles store an option as its index in this list. */
function optionsOf(...looks: Look[]): readonly Option[] {
  return looks.map((look, value) => ({ ...look, value }));
}

const off: Look = { text: 'ActivateOff', tips: 'MotionActivateOffTips' };
const hold: Look = { text: 'ActivateByButton', tips: 'MotionActivateByButtonTips' };
const toggle: Look = { text: 'ActivateByToggle', tips: 'MotionActivateByToggleTips' };
const always: Look = { text: 'ActivateAllways', tips: 'MotionActivateAllwaysTips' };

export const OFF = 0;
/** Models differ in the order in which they store `hold` and `toggle`. */
export const activations = {
  holdFirst: optionsOf(off, hold, toggle, always),
  toggleFirst: optionsOf(off, toggle, hold, always),
};

/** The value of `mappingType` for the mode "Aim". */
export const AIM = 0;
export const modes = optionsOf({ text: 'Aim', tips: 'AimTips' }, { text: 'Tilt', tips: 'TiltTips' });

// The first two values of `orientation`. The third one combines both rotations.
export const YAW = 0;
export const ROLL = 1;
export const orientations = optionsOf(
  { icon: 'common/basic/orientation-yaw', tips: 'MotionOrientationYawTips' },
  { icon: 'common/basic/orientation-roll', tips: 'MotionOrientationRollTips' },
  { icon: 'common/basic/orientation-combine', tips: 'MotionOrientationYawRollTips' },
);
