import { shallowReactive, watch } from 'vue';
import { isRecord, type PlainRecord } from '#common/plain-data.ts';
import type { LightProfile, Profile, ProfileSlot, Slot } from '#common/records/profile.ts';
import { findDevice, profileOf } from '#common/store/devices.ts';
import { isAbsent, merged, valueAt, type WayIn } from '../utils/plain-records.ts';
import { store } from './store.ts';

/** To a part of a profile, whichever model has it. */
export type ProfileWay = WayIn<Profile | LightProfile>;

/** One profile of one device. */
export interface ProfilePlace {
  readonly deviceId: string;
  readonly slot: Slot;
}

/** What the player has changed in one profile, and the store does not hold yet. */
export interface Edits extends ProfilePlace {
  changes: PlainRecord;
}

/** The profile on screen. */
export function openPlace(): (ProfilePlace & { slot: ProfileSlot }) | undefined {
  const device = store.getters.getCurrentDevice;
  return device && { deviceId: device.deviceId, slot: device.currentProfileIndex };
}

/** For views: hears at once of another profile on screen, which what is being done to the last one must not reach. */
export function onOtherProfile(listener: () => void): void {
  const { getters } = store;
  watch([() => getters.getCurrentDevice?.deviceId, () => getters.getCurrentProfileIndex], listener, {
    flush: 'sync',
  });
}

/** In the order in which they were made. All views see the store through them. */
const edits = shallowReactive<Edits[]>([]);

export const isAt = (made: Edits, { deviceId, slot }: ProfilePlace): boolean =>
  made.deviceId === deviceId && made.slot === slot;

export function addEdits({ deviceId, slot }: ProfilePlace): Edits {
  const added = shallowReactive({ deviceId, slot, changes: {} });
  edits.push(added);
  return added;
}

export const dropEdits = (done: Edits): void => void edits.splice(edits.indexOf(done), 1);

export function storedAt({ deviceId, slot }: ProfilePlace, way: ProfileWay): unknown {
  const stored = valueAt(profileOf(findDevice(store.state.AppModel, deviceId), slot), way);
  return isAbsent(stored) ? undefined : stored;
}

/** The controller has it, but has not told anything of it, or of what it is in. */
export function isUntold({ deviceId, slot }: ProfilePlace, way: ProfileWay): boolean {
  const [section = '', ...inner] = way.split('.');
  const told = inner.reduce<unknown>(
    (value, name) => (isRecord(value) && !isAbsent(value) ? value[name] : value),
    profileOf(findDevice(store.state.AppModel, deviceId), slot)?.[section],
  );
  return told !== undefined && isAbsent(told);
}

/** A member of a profile as the player left it; undefined when the store holds none, whatever was edited. */
export function memberAt(place: ProfilePlace, way: ProfileWay, stored = storedAt(place, way)): unknown {
  if (stored === undefined) return undefined;
  return edits
    .filter((made) => isAt(made, place))
    .reduce<unknown>((value, { changes }) => merged(value, valueAt(changes, way)), stored);
}
