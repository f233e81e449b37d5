import type { HairTrigger, Side } from '#common/records/profile.ts';
import { defaultResponse, type InputResponse } from '#ui/core/sections/response.ts';
import type { ProfileMember } from '#ui/core/sections/use-section.ts';
import type { TriggerModel } from './trigger-models.ts';

export interface TriggerSettings extends InputResponse {
  hairTrigger: HairTrigger;
}

/** Profiles store the settings of a trigger together with those of its key. */
const triggerKeys = { Left: 'L2', Right: 'R2' };

const SHORT_MOVEMENTS = 1;

/** The part of a response that the model can store. Some models don't store a curve. */
export const storableResponse = (triggerModel: TriggerModel, { deadzone, curve }: InputResponse) =>
  triggerModel.hasNoCurve ? { deadzone } : { deadzone, curve };

/** For `useSection`: the settings of one trigger. */
export const triggerMember = (side: Side, triggerModel: TriggerModel): ProfileMember<TriggerSettings> => ({
  path: `KeyProfiles.${triggerKeys[side]}`,
  defaultValue: {
    // The default has a curve even for models that don't store one, as views need it.
    ...defaultResponse(triggerModel),
    hairTrigger: { enabled: false, mode: SHORT_MOVEMENTS, beginRange: 0, endRange: 100 },
  },
});
