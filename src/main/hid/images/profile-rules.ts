import { models, type ModelName } from '#common/models.ts';
import { byte, converted } from '../../drivers/encoding/fields.ts';
import type { ProfileRules } from './profile-image.ts';

type CommonRules = Omit<ProfileRules, 'functionKeys' | 'touchKeys'>;

/** What the table of models says of an image. The scale of the sticks is also that of the triggers and the gyro. */
const modelRules = (model: ModelName) => ({ ...models[model].sticks, macroSteps: models[model].macroSteps });

/** For the V6. */
export const coarseRules: CommonRules = { ...modelRules('V6'), triggerKeys: 1, gyroYaw: false };

/** For the Z9CE. */
export const fineRules: CommonRules = {
  ...modelRules('Z9CE'),
  triggerKeys: 3,
  gyroYaw: true,
  extend: {
    motionControlPrecision: byte,
    stickResolution: converted<number, number>(byte, {
      toValue: (stored) => 4 - stored,
      toStored: (value) => 4 - value,
    }),
  },
};

/** For the H5ProCE and the W4_8K, whose sticks have a jitter filter. */
export const filteredRules: CommonRules = {
  ...fineRules,
  keepsGyroOutput: true,
  antiJitterAt: { Left: 49, Right: 50 },
};
