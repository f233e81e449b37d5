import { filteredRules } from '../common/profile-rules.ts';
import { fineResets, fullMotors, profileResets } from '../common/resets.ts';

export const resetsH5ProCE = profileResets(filteredRules, {
  rest: fineResets.rest,
  gyroOutput: { Aim: 2, Tilt: 2 },
  further: { ...fineResets.further, Motors: fullMotors },
});
