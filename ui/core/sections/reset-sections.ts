import type { PlainRecord } from '#common/plain-data.ts';
import type { ResetName } from '#common/records/profile.ts';
import type { OperationResult } from '#common/records/reports.ts';
import { rendererIpc } from '../messages/renderer-ipc.ts';
import { editedValue, currentProfileAddress, type ProfileAddress } from '../store/edits.ts';
import { store } from '../store/store.ts';
import { applyChanges, recordWith } from '../utils/plain-records.ts';
import {
  defaultAnimation,
  defaultLights,
  defaultSettings,
  type KeyFrameLights,
} from './lights/key-frame-lights.ts';
import { lightModels } from './lights/light-models.ts';
import { pathOf } from './member.ts';

type SlotAddress = NonNullable<ReturnType<typeof currentProfileAddress>>;

/**
 * The default lights of a slot, for models that keep the lights of all slots in one common profile. Undefined for other
 * models: their drivers know the defaults.
 */
function defaultLightsFor({ slot }: SlotAddress, lightProfile: ProfileAddress): PlainRecord | undefined {
  const model = lightModels[store.getters.getCurrentDevice!.productType as keyof typeof lightModels];
  if (!model) return undefined;
  if ('animations' in model) {
    // Only the animation that the controller plays is reset.
    const { ConfigIndex } = (editedValue(lightProfile, 'Light') ?? defaultLights) as KeyFrameLights;
    return { Light: { ...defaultSettings, [`Animation${ConfigIndex}`]: defaultAnimation } };
  }
  if (!model.profile) return undefined;
  let defaults: PlainRecord = {};
  for (const member of Object.values(model.members)) {
    const memberDefaults = recordWith(pathOf(member, slot), member.defaultValue);
    defaults = applyChanges(defaults, memberDefaults) as PlainRecord;
  }
  return defaults;
}

/**
 * Resets the named sections of the open slot, or all if none is named. Lights in the common profile of all slots need a
 * request of their own. Returns the result of each request.
 */
export function resetSections(...names: ResetName[]): Promise<OperationResult>[] {
  const slotProfile = currentProfileAddress();
  if (!slotProfile) return [];
  const lightProfile = { ...slotProfile, slot: 'Light' } as const;
  const isWholeSlot = !names.length;
  const includesLights = isWholeSlot || names.includes('Light');
  const newLights = includesLights ? defaultLightsFor(slotProfile, lightProfile) : undefined;
  const slotSections = newLights ? names.filter((name) => name !== 'Light') : names;

  const results: Promise<OperationResult>[] = [];
  if (isWholeSlot || slotSections.length) results.push(rendererIpc.resetProfile(slotProfile, slotSections));
  if (newLights) results.push(rendererIpc.resetProfile(lightProfile, newLights));
  return results;
}
