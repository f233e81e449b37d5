import { shallowReactive, watch } from 'vue';
import { isRecord, type PlainRecord } from '#common/plain-data.ts';
import type { LightProfile, Profile, ProfileSlot, Slot } from '#common/records/profile.ts';
import { findDevice, profileOf } from '#common/store/devices.ts';
import { isAbsent, applyChanges, valueAt, type PathIn } from '../utils/plain-records.ts';
import { store } from './store.ts';

/** The path of a field in a profile, such as "Sticks.Left". Not every model has all of them. */
export type ProfilePath = PathIn<Profile | LightProfile>;

/** Identifies one profile of one controller. */
export interface ProfileAddress {
  readonly deviceId: string;
  readonly slot: Slot;
}

/** What the player has changed in one profile, but the store does not hold yet. */
export interface Edits extends ProfileAddress {
  changes: PlainRecord;
}

/** The profile that the pages show; undefined without a controller. */
export function currentProfileAddress(): (ProfileAddress & { slot: ProfileSlot }) | undefined {
  const device = store.getters.getCurrentDevice;
  return device && { deviceId: device.deviceId, slot: device.currentProfileIndex };
}

/**
 * For views: calls the listener as soon as the pages show another profile. Whatever is still going on in the previous
 * one, such as a drag, must end there, so that it doesn't change the new one.
 */
export function onProfileSwitch(listener: () => void): void {
  const { getters } = store;
  watch([() => getters.getCurrentDevice?.deviceId, () => getters.getCurrentProfileIndex], listener, {
    flush: 'sync',
  });
}

/** In the order in which they were made. Views see each stored profile with its pending edits applied. */
const pendingEdits = shallowReactive<Edits[]>([]);

export const isSameProfile = (a: ProfileAddress, b: ProfileAddress): boolean =>
  a.deviceId === b.deviceId && a.slot === b.slot;

export function addEdits({ deviceId, slot }: ProfileAddress): Edits {
  const edits = shallowReactive({ deviceId, slot, changes: {} });
  pendingEdits.push(edits);
  return edits;
}

export const removeEdits = (edits: Edits): void => void pendingEdits.splice(pendingEdits.indexOf(edits), 1);

/**
 * The value of a field as the store holds it, without pending edits; undefined if the controller has not reported it.
 */
export function storedValue({ deviceId, slot }: ProfileAddress, path: ProfilePath): unknown {
  const stored = valueAt(profileOf(findDevice(store.state.AppModel, deviceId), slot), path);
  return isAbsent(stored) ? undefined : stored;
}

/** True if the controller has a field, but has not reported its value yet, or that of a record around it. */
export function isUnreported({ deviceId, slot }: ProfileAddress, path: ProfilePath): boolean {
  const [section = '', ...innerNames] = path.split('.');
  const profile = profileOf(findDevice(store.state.AppModel, deviceId), slot);
  // Stops at the first record that is absent: the fields in it are as unknown as the record itself.
  const value = innerNames.reduce<unknown>(
    (outer, name) => (isRecord(outer) && !isAbsent(outer) ? outer[name] : outer),
    profile?.[section],
  );
  return value !== undefined && isAbsent(value);
}

/**
 * The value of a field with the player's pending edits applied; undefined if the store holds none, even if it was
 * edited.
 */
export function editedValue(
  address: ProfileAddress,
  path: ProfilePath,
  stored = storedValue(address, path),
): unknown {
  if (stored === undefined) return undefined;
  return pendingEdits
    .filter((edits) => isSameProfile(edits, address))
    .reduce<unknown>((value, { changes }) => applyChanges(value, valueAt(changes, path)), stored);
}
