import { byte, converted } from './fields.ts';
import type { ProfileRules } from './profile-image.ts';

type CommonRules = Omit<ProfileRules, 'functionKeys' | 'touchKeys'>;

/** Family A. */
export const coarseRules: CommonRules = {
  deadzoneSteps: 1,
  macroSteps: 30,
  curvePoints: 3,
  triggerKeys: 1,
  gyroYaw: false,
};

/** Family B. */
export const fineRules: CommonRules = {
  deadzoneSteps: 10,
  macroSteps: 32,
  curvePoints: 5,
  triggerKeys: 3,
  gyroYaw: true,
  extend: {
    motionControlPrecision: byte,
    stickResolution: converted<number, number>(
      byte,
      (stored) => 4 - stored,
      (value) => 4 - value,
    ),
  },
};

/** Families C and D. */
export const filteredRules: CommonRules = {
  ...fineRules,
  keepsGyroOutput: true,
  antiJitterAt: { Left: 49, Right: 50 },
};
