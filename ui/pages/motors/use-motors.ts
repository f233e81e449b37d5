import type { ResetName } from '#common/records/profile.ts';
import { useSection } from '#ui/core/sections/use-section.ts';

export const motors = [
  { name: 'leftMotor', title: 'LeftVibrationMotorStrengthText' },
  { name: 'rightMotor', title: 'RightVibrationMotorStrengthText' },
] as const;

/** How strongly the grips vibrate, from 0 to 4. */
export const useMotors = (reset?: ResetName) =>
  useSection({ motor: { at: 'BasicInfo.motor', otherwise: { leftMotor: 3, rightMotor: 3 } } }, { reset });
