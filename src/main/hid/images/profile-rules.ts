import { models, type ModelName } from '#common/models.ts';
import { byte, converted } from '../../drivers/encoding/fields.ts';
import type { ProfileRules } from './profile-image.ts';

type CommonRules = Omit<ProfileRules, 'functionKeys' | 'touchKeys'>;

/** The scale of the sticks in an image, which is also that of the triggers and the gyro. */
const scaleOf = (model: ModelName) => ({ ...models[model].sticks, macroSteps: models[model].macroSteps });

/** For the V6. */
export const coarseRules: CommonRules = { ...scaleOf('V6'), triggerKeys: 1, gyroYaw: false };

/** For the Z9CE. */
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

/** For the H5ProCE and the W4_8K, whose sticks have a jitter filter. */
export const filteredRules: CommonRules = {
  ...fineRules,
  keepsGyroOutput: true,
  antiJitterAt: { Left: 49, Right: 50 },
};
