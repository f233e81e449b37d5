import type { PlainObject } from '#common/plain-data.ts';
import type { ProfileSlot, ResetName } from '#common/records/profile.ts';
import type { OperationResult } from '#common/records/reports.ts';
import { rendererIpc } from '../messages/renderer-ipc.ts';
import { editedValue, currentProfileAddress, type ProfileAddress } from '../store/edits.ts';
import { store } from '../store/store.ts';
import { applyChanges, nestedObject } from '../utils/plain-objects.ts';
import {
  defaultAnimation,
  defaultLights,
  defaultSettings,
  type KeyFrameLights,
} from './lights/key-frame-lights.ts';
import { lightModels } from './lights/light-models.ts';
import { pathOf, type ProfileMember } from './member.ts';

/** The default lights of a model that stores animations. Only the animation that plays now is reset, not the others. */
function defaultKeyFrameLights(lightProfile: ProfileAddress): PlainObject {
  const currentLights = (editedValue(lightProfile, 'Light') ?? defaultLights) as KeyFrameLights;
  return { Light: { ...defaultSettings, [`Animation${currentLights.ConfigIndex}`]: defaultAnimation } };
}

/**
 * Returns the default values of members as one object that is nested like a profile. In the slot "Light", the path of a
 * member can depend on the open slot.
 */
function defaultsOfMembers(members: readonly ProfileMember<unknown>[], openSlot: ProfileSlot): PlainObject {
  let defaults: PlainObject = {};
  for (const member of members) {
    const memberDefaults = nestedObject(pathOf(member, openSlot), member.defaultValue);
    defaults = applyChanges(defaults, memberDefaults) as PlainObject;
  }
  return defaults;
}

/**
 * The default lights of a controller that keeps the lights of all slots in the slot "Light". For any other controller,
 * returns undefined, as its driver knows the defaults.
 */
function defaultsForLightSlot(openSlot: ProfileSlot, lightProfile: ProfileAddress): PlainObject | undefined {
  const { productType } = store.getters.getCurrentDevice!;
  const lightModel = lightModels[productType as keyof typeof lightModels];
  if (!lightModel) return undefined;
  // Animations are always kept in the slot "Light". All other slots share them.
  if ('animations' in lightModel) return defaultKeyFrameLights(lightProfile);
  const usesLightSlot = lightModel.slot === 'Light';
  return usesLightSlot ? defaultsOfMembers(Object.values(lightModel.members), openSlot) : undefined;
}

/**
 * Resets the named sections of the open slot, or the whole slot if none is named. Lights in the slot "Light" need a
 * request of their own, so there can be two results.
 */
export function resetSections(...names: ResetName[]): Promise<OperationResult>[] {
  const openProfile = currentProfileAddress();
  if (!openProfile) return [];
  const lightProfile = { ...openProfile, slot: 'Light' } as const;
  const includesLights = !names.length || names.includes('Light');
  const lightDefaults = includesLights ? defaultsForLightSlot(openProfile.slot, lightProfile) : undefined;
  // Either no lights are to be reset, or the open slot holds them like any other section.
  if (!lightDefaults) return [rendererIpc.resetProfile(openProfile, names)];

  const resetLights = () => rendererIpc.resetProfileTo(lightProfile, lightDefaults);
  const otherNames = names.filter((name) => name !== 'Light');
  const areOnlyLightsNamed = names.length > 0 && !otherNames.length;
  // Without names, `resetProfile` would reset the whole open slot.
  if (areOnlyLightsNamed) return [resetLights()];
  return [rendererIpc.resetProfile(openProfile, otherNames), resetLights()];
}
