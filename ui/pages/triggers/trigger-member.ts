import type { HairTrigger } from '#common/records/profile.ts';
import { defaultResponse, withFormulaPoints, type InputResponse } from '#ui/core/sections/response.ts';
import type { Side } from '#ui/core/sections/side.ts';
import type { Member } from '#ui/core/sections/use-section.ts';
import type { TriggerModel } from './trigger-models.ts';

export interface TriggerSettings extends InputResponse {
  hairTrigger: HairTrigger;
}

const keys = { Left: 'L2', Right: 'R2' };

/** One trigger of the profile. The points of a formula's curve follow it while it is on screen. */
export function triggerMember(
  side: Side,
  row: TriggerModel,
  isShown: () => boolean,
): Member<TriggerSettings> {
  const hairTrigger = { enabled: false, mode: 1, beginRange: 0, endRange: 100 };
  return {
    at: `KeyProfiles.${keys[side]}`,
    otherwise: { ...defaultResponse(row), hairTrigger },
    follows: (read, hasChanged) =>
      hasChanged && !row.isPlain && isShown() ? withFormulaPoints(read, row) : {},
  };
}
