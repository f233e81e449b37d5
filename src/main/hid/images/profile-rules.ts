import { models, type ModelName } from '#common/models.ts';
import { byte, converted } from '../../drivers/encoding/fields.ts';
import type { ProfileRules } from './profile-image.ts';

type CommonRules = Omit<ProfileRules, 'functionKeys' | 'touchKeys'>;

/** The image has one scale for the triggers, the sticks and the gyro. */
const scaleOf = (model: ModelName) => ({ ...models[model].sticks, macroSteps: models[model].macroSteps });

/** Family A. */
export const coarseRules: CommonRules = { ...scaleOf('V6'), triggerKeys: 1, gyroYaw: false };

/** Family B. */
export const fineRules: CommonRules = {
  ...scaleOf('Z9CE'),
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
