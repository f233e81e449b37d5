import type { HairTrigger, Side } from '#common/records/profile.ts';
import { defaultResponse, type InputResponse } from '#ui/core/sections/response.ts';
import type { Member } from '#ui/core/sections/use-section.ts';
import type { TriggerModel } from './trigger-models.ts';

export interface TriggerSettings extends InputResponse {
  hairTrigger: HairTrigger;
}

/** Profiles keep the settings of the triggers with those of their keys. */
const keys = { Left: 'L2', Right: 'R2' };

/** The fields of a changed response that the model stores. Plain triggers have no curve. */
export const storableResponse = (row: TriggerModel, { deadzone, curve }: InputResponse) =>
  row.isPlain ? { deadzone } : { deadzone, curve };

/** The part of a profile that holds the settings of a trigger. */
export const triggerMember = (side: Side, row: TriggerModel): Member<TriggerSettings> => ({
  path: `KeyProfiles.${keys[side]}`,
  defaultValue: {
    ...defaultResponse(row),
    hairTrigger: { enabled: false, mode: 1, beginRange: 0, endRange: 100 },
  },
});
