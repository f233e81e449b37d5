import type { ResetName } from '#common/records/profile.ts';
import { useSection } from '#ui/core/sections/use-section.ts';

export const motors = [
  { name: 'leftMotor', title: 'LeftVibrationMotorStrengthText' },
  { name: 'rightMotor', title: 'RightVibrationMotorStrengthText' },
] as const;

/** Shows and edits how strongly the motors vibrate, from 0 to 4. */
export const useMotors = (reset?: ResetName) =>
  useSection(
    { motor: { path: 'BasicInfo.motor', defaultValue: { leftMotor: 3, rightMotor: 3 } } },
    { reset },
  );
