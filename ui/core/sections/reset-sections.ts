import type { PlainRecord } from '#common/plain-data.ts';
import type { ResetName } from '#common/records/profile.ts';
import type { OperationResult } from '#common/records/reports.ts';
import { rendererIpc } from '../messages/renderer-ipc.ts';
import { memberAt, openPlace, type ProfilePlace } from '../store/edits.ts';
import { store } from '../store/store.ts';
import { merged, placedAt } from '../utils/plain-records.ts';
import {
  defaultAnimation,
  defaultLights,
  defaultSettings,
  type KeyFrameLights,
} from './lights/key-frame-lights.ts';
import { lightModels } from './lights/light-models.ts';
import { pathOf } from './member.ts';

type SlotAddress = NonNullable<ReturnType<typeof openPlace>>;

/**
 * The default lights of a slot, for models that keep the lights of all slots in one common profile. Undefined for other
 * models: their drivers know the defaults.
 */
function defaultLightsFor({ slot }: SlotAddress, lightProfile: ProfilePlace): PlainRecord | undefined {
  const model = lightModels[store.getters.getCurrentDevice!.productType as keyof typeof lightModels];
  if (model && 'animations' in model) {
    const { ConfigIndex } = (memberAt(lightProfile, 'Light') ?? defaultLights) as KeyFrameLights;
    return { Light: { ...defaultSettings, [`Animation${ConfigIndex}`]: defaultAnimation } };
  }
  if (!model?.profile) return undefined;
  const defaults = Object.values(model.members).map((member) =>
    placedAt(pathOf(member, slot), member.otherwise),
  );
  return defaults.reduce((record, part) => merged(record, part) as PlainRecord, {});
}

/**
 * Resets the named sections of the open slot, or all if none is named. Lights in the common profile of all slots need a
 * request of their own. Returns the result of each request.
 */
export function resetSections(...names: ResetName[]): Promise<OperationResult>[] {
  const slotProfile = openPlace();
  if (!slotProfile) return [];
  const lightProfile = { ...slotProfile, slot: 'Light' } as const;
  const isWholeSlot = !names.length;
  const includesLights = isWholeSlot || names.includes('Light');
  const lights = includesLights ? defaultLightsFor(slotProfile, lightProfile) : undefined;
  const slotSections = lights ? names.filter((name) => name !== 'Light') : names;

  const results: Promise<OperationResult>[] = [];
  if (isWholeSlot || slotSections.length) results.push(rendererIpc.resetProfile(slotProfile, slotSections));
  if (lights) results.push(rendererIpc.resetProfile(lightProfile, lights));
  return results;
}
