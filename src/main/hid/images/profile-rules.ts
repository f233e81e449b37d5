import { modelFacts, type ModelName } from '#common/models.ts';
import { byte, converted } from '../../drivers/encoding/fields.ts';
import type { ProfileRules } from './profile-image.ts';

/** Rules that several families share. Each family adds its own keys. */
type CommonRules = Omit<ProfileRules, 'functionKeys' | 'touchKeys'>;

/**
 * The rules that follow from the facts about a model. The unit of its sticks' dead zones also applies to its triggers
 * and gyro.
 */
const modelRules = (model: ModelName) => ({
  ...modelFacts[model].sticks,
  maxMacroSteps: modelFacts[model].maxMacroSteps,
});

export const rulesV6: CommonRules = { ...modelRules('V6'), maxTriggerKeys: 1, hasGyroExtras: false };

/** The rules of the Z9CE. The H5ProCE and the W4_8K store their profiles almost in the same way. */
export const rulesZ9CE: CommonRules = {
  ...modelRules('Z9CE'),
  maxTriggerKeys: 3,
  hasGyroExtras: true,
  extend: {
    motionControlPrecision: byte,
    // The resolution of the sticks is stored in the opposite direction: 4 as 0, and 0 as 4.
    stickResolution: converted<number, number>(byte, {
      toValue: (stored) => 4 - stored,
      toStored: (value) => 4 - value,
    }),
  },
};

/** The rules of the H5ProCE and the W4_8K, whose sticks have a jitter filter. */
export const rulesWithJitterFilter: CommonRules = {
  ...rulesZ9CE,
  keepsGyroOutput: true,
  antiJitterAt: { Left: 49, Right: 50 },
};
