import { coarseRules } from '../common/profile-rules.ts';
import { fullMotors, profileResets } from '../common/resets.ts';

export const resetsV6 = profileResets(coarseRules, {
  rest: { stick: 10, Aim: 10, Tilt: 10 },
  gyroOutput: { Aim: 1, Tilt: 2 },
  further: { Motors: fullMotors },
});
