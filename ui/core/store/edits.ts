import { shallowReactive, watch } from 'vue';
import type { PlainObject } from '#common/plain-data.ts';
import type { LightProfile, Profile, ProfileSlot, Slot } from '#common/records/profile.ts';
import { findDevice, profileInSlot } from '#common/store/devices.ts';
import { isAbsent, applyChanges, valueAt, type PathIn } from '../utils/plain-objects.ts';
import { store } from './store.ts';

/** The path of a value in a profile, such as "Sticks.Left". Not every model has all values. */
export type ProfilePath = PathIn<Profile | LightProfile>;

export interface ProfileAddress {
  readonly deviceId: string;
  readonly slot: Slot;
}

/** Changes that the player has made in one profile, and that the store doesn't hold yet. */
export interface Edits extends ProfileAddress {
  changes: PlainObject;
}

/** The profile that the pages show. Undefined without a controller. */
export function currentProfileAddress(): (ProfileAddress & { slot: ProfileSlot }) | undefined {
  const device = store.getters.getCurrentDevice;
  return device && { deviceId: device.deviceId, slot: device.currentProfileIndex };
}

/**
 * For views: calls the listener as soon as the pages show another profile. A drag that edits the previous profile, for
 * example, must end then, or it would change the new one.
 */
export function onProfileSwitch(listener: () => void): void {
  const { getters } = store;
  watch([() => getters.getCurrentDevice?.deviceId, () => getters.getCurrentProfileIndex], listener, {
    flush: 'sync',
  });
}

/** All pending edits, the oldest first. Views show each stored profile with its edits applied. */
const pendingEdits = shallowReactive<Edits[]>([]);

export const isSameProfile = (a: ProfileAddress, b: ProfileAddress): boolean =>
  a.deviceId === b.deviceId && a.slot === b.slot;

/** Adds pending edits, at first without changes. To change them, replace `changes`: views only notice a new object. */
export function addEdits({ deviceId, slot }: ProfileAddress): Edits {
  const edits = shallowReactive({ deviceId, slot, changes: {} });
  pendingEdits.push(edits);
  return edits;
}

/** Call when the store holds the edits, or when the driver has refused them. */
export function removeEdits(edits: Edits): void {
  pendingEdits.splice(pendingEdits.indexOf(edits), 1);
}

/** A value of a profile, without pending edits. Undefined if the controller has not reported it. */
export function storedValue({ deviceId, slot }: ProfileAddress, path: ProfilePath): unknown {
  const stored = valueAt(profileInSlot(findDevice(store.state.AppModel, deviceId), slot), path);
  return isAbsent(stored) ? undefined : stored;
}

/**
 * True if the controller has a value, but has not reported it yet. Then the store holds null or an empty object for
 * that value, or for an object around it.
 */
export function isUnreported({ deviceId, slot }: ProfileAddress, path: ProfilePath): boolean {
  let value: unknown = profileInSlot(findDevice(store.state.AppModel, deviceId), slot);
  for (const name of path.split('.')) {
    value = (value as PlainObject | undefined)?.[name];
    // The controller has no such value.
    if (value === undefined) return false;
    if (isAbsent(value)) return true;
  }
  return false;
}

/**
 * A value of a profile, with pending edits. Undefined if the controller has not reported it, even if there are edits.
 * Callers that know the stored value already can pass it.
 */
export function editedValue(
  address: ProfileAddress,
  path: ProfilePath,
  stored = storedValue(address, path),
): unknown {
  if (stored === undefined) return undefined;
  let value: unknown = stored;
  for (const edits of pendingEdits)
    if (isSameProfile(edits, address)) value = applyChanges(value, valueAt(edits.changes, path));
  return value;
}
