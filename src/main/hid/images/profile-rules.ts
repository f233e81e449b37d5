import { models, type ModelName } from '#common/models.ts';
import { byte, converted } from '../../drivers/encoding/fields.ts';
import type { ProfileRules } from './profile-image.ts';

type CommonRules = Omit<ProfileRules, 'functionKeys' | 'touchKeys'>;

/** The image has one scale for the triggers, the sticks and the gyro. */
const scaleOf = (model: ModelName) => ({ ...models[model].sticks, macroSteps: models[model].macroSteps });

/** Of the V6. */
export const coarseRules: CommonRules = { ...scaleOf('V6'), triggerKeys: 1, gyroYaw: false };

/** Of the Z9CE. */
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

/** Of the H5ProCE and the W4_8K. */
export const filteredRules: CommonRules = {
  ...fineRules,
  keepsGyroOutput: true,
  antiJitterAt: { Left: 49, Right: 50 },
};
