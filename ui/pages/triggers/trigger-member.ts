import type { HairTrigger, Side } from '#common/records/profile.ts';
import { defaultResponse, type InputResponse } from '#ui/core/sections/response.ts';
import type { Member } from '#ui/core/sections/use-section.ts';
import type { TriggerModel } from './trigger-models.ts';

export interface TriggerSettings extends InputResponse {
  hairTrigger: HairTrigger;
}

const keys = { Left: 'L2', Right: 'R2' };

/** What a change of the response changes in a trigger. */
export const responseChange = (row: TriggerModel, { deadzone, curve }: InputResponse) =>
  row.isPlain ? { deadzone } : { deadzone, curve };

export const triggerMember = (side: Side, row: TriggerModel): Member<TriggerSettings> => ({
  at: `KeyProfiles.${keys[side]}`,
  otherwise: {
    ...defaultResponse(row),
    hairTrigger: { enabled: false, mode: 1, beginRange: 0, endRange: 100 },
  },
});
