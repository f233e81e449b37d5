import { computed, type ComputedRef } from 'vue';
import { isPlainObject, type PlainObject } from '#common/plain-data.ts';
import type { ProfileSlot } from '#common/records/profile.ts';
import {
  isUnreported,
  editedValue,
  storedValue,
  type ProfileAddress,
  type ProfilePath,
} from '../store/edits.ts';
import { store } from '../store/store.ts';
import { difference, isSame, applyChanges, nestedObject } from '../utils/plain-objects.ts';
import { repaired, type Rules } from './repair.ts';

/** A section of a profile, or a part of one, for the views that show and edit it. */
export interface ProfileMember<Value> {
  /** The member's path in a profile, such as "Sticks.Left". Some members have another path for each slot. */
  path: ProfilePath | ((slot: ProfileSlot) => ProfilePath);
  /** The view shows these values in place of all that the controller has not reported. */
  defaultValue: Value;
  /** Corrects invalid values from the controller. The player's next edit also saves the corrections. */
  rules?: Rules;
}

export interface ShownMember {
  /** The member's value with the player's edits. */
  value: ComputedRef<unknown>;
  /** Returns what has to change in the profile to save an edit. Empty if the controller doesn't have the member. */
  changesFor(edit: unknown): PlainObject;
  /** False until the controller has reported the member; undefined if the controller doesn't have it. */
  isReported: ComputedRef<boolean | undefined>;
}

export const pathOf = ({ path }: ProfileMember<unknown>, slot: ProfileSlot): ProfilePath =>
  typeof path === 'string' ? path : path(slot);

/** Copies a value without its null and empty settings, which the controller has not reported. */
const reportedPart = (value: unknown): unknown => applyChanges(undefined, value);

const haveCommonSetting = (a: PlainObject, b: unknown): boolean =>
  isPlainObject(b) && Object.keys(a).some((name) => name in b);

/** Returns what a view needs to show and edit one member of a profile. */
export function showMember(
  member: ProfileMember<unknown>,
  currentAddress: () => ProfileAddress | undefined,
): ShownMember {
  const { defaultValue: defaults, rules } = member;
  const path = (): ProfilePath => pathOf(member, store.getters.getCurrentProfileIndex as ProfileSlot);
  const readProfile = <Result>(read: (address: ProfileAddress) => Result): Result | undefined => {
    const address = currentAddress();
    return address && read(address);
  };

  // Each step is cached separately, as the player's edits change far more often than the stored value.
  const stored = computed(() => readProfile((address) => reportedPart(storedValue(address, path()))));
  const withEdits = computed(() => readProfile((address) => editedValue(address, path(), stored.value)));
  const withDefaults = computed(() => applyChanges(defaults, withEdits.value));
  /** The corrections that the rules make to invalid settings. Undefined if all settings are valid. */
  const corrections = computed(() => {
    if (!rules) return undefined;
    const validValue = repaired(rules, withDefaults.value, defaults);
    return difference(withDefaults.value, validValue);
  });
  const value = computed((previousValue) => {
    // When the controller disconnects, the page keeps its values while it fades out.
    const keepsPrevious = !currentAddress() && previousValue !== undefined;
    if (keepsPrevious) return previousValue;
    const newValue = applyChanges(withDefaults.value, corrections.value);
    // If nothing has changed, returning the previous object spares Vue from rendering the view again.
    return isSame(previousValue, newValue) ? previousValue : newValue;
  });

  const isReported = computed(() => {
    const hasValue = withEdits.value !== undefined;
    if (!hasValue) {
      const doesControllerHaveMember = readProfile((address) => isUnreported(address, path()));
      return doesControllerHaveMember ? false : undefined;
    }
    // Members with several settings can share a path. The value of a trigger, for example, can hold a key mapping, but
    // no dead zone yet.
    return isPlainObject(defaults) ? haveCommonSetting(defaults, withEdits.value) : true;
  });

  return {
    value,
    changesFor(edit) {
      const doesControllerHaveMember = isReported.value !== undefined;
      if (!doesControllerHaveMember) return {};
      // Usually, only real changes are saved. Without a reported value to compare with, the whole edit is saved.
      if (!isReported.value) return nestedObject(path(), edit);
      // If the edit and the corrections change the same setting, the edit wins.
      const correctedEdit = applyChanges(corrections.value, edit);
      return nestedObject(path(), difference(withEdits.value, correctedEdit));
    },
    isReported,
  };
}
