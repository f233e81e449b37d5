import { filteredRules } from '../common/profile-rules.ts';
import { fineResets, fullMotors, profileResets } from '../common/resets.ts';

export const resetsW4_8K = profileResets(filteredRules, {
  rest: fineResets.rest,
  gyroOutput: { Aim: 1, Tilt: 2 },
  further: { ...fineResets.further, Motors: fullMotors },
});
