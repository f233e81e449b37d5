import { fineRules } from '../common/profile-rules.ts';
import { fineResets, profileResets } from '../common/resets.ts';

const { rest, further } = fineResets;

export const resetsZ9CE = profileResets(fineRules, {
  rest,
  gyroOutput: { Aim: 2, Tilt: 2 },
  further: {
    ...further,
    Mapping: { ...further.Mapping, KeyProfiles: { Ext8: { sensitivity: 60 }, Ext9: { sensitivity: 50 } } },
    Motion: { BasicInfo: { extend: { motionControlPrecision: 0 } } },
  },
});
