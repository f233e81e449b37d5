import { computed, type ComputedRef } from 'vue';
import { isRecord, type PlainRecord } from '#common/plain-data.ts';
import type { ProfileSlot } from '#common/records/profile.ts';
import {
  isUnreported,
  editedValue,
  storedValue,
  type ProfileAddress,
  type ProfilePath,
} from '../store/edits.ts';
import { store } from '../store/store.ts';
import { difference, isSame, applyChanges, recordWith } from '../utils/plain-records.ts';
import { repaired, type Rules } from './repair.ts';

/** A part of a profile that a view edits. */
export interface Member<Value> {
  /** The path of the member in the profile, such as "Sticks.Left", or a function that returns it for the open slot. */
  path: ProfilePath | ((slot: ProfileSlot) => ProfilePath);
  /** The default: shown without a profile, and for fields that the profile lacks. */
  defaultValue: Value;
  /** Corrects invalid values from the controller. Corrections are saved together with the next edit. */
  rules?: Rules;
}

export interface ShownMember {
  /** The value with the player's edits. It stays as it was when the controller disconnects. */
  value: ComputedRef<unknown>;
  /** Returns what an edit changes in the profile: nothing if the profile doesn't have the member. */
  changesFor(edit: unknown): PlainRecord;
  /** False until the controller has reported the member; undefined if the controller doesn't have it. */
  isReported: ComputedRef<boolean | undefined>;
}

/** The path of a member in the profile while this slot is open. */
export const pathOf = ({ path }: Member<unknown>, slot: ProfileSlot): ProfilePath =>
  typeof path === 'string' ? path : path(slot);

/** Copies a value without the fields that the controller has not reported. */
const reportedPart = (value: unknown): unknown => applyChanges(undefined, value);

/**
 * True if the value has at least one of the member's fields. A key's record can exist without them: then its mapping is
 * known, but not its trigger settings, for example.
 */
const hasFieldOf = (defaults: unknown, value: unknown): boolean =>
  !isRecord(defaults) || Object.keys(defaults).some((name) => name in Object(value));

/**
 * Returns what a view needs to show and edit one member of a profile. `currentAddress` says which profile that is;
 * undefined without a controller.
 */
export function showMember(
  member: Member<unknown>,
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
  /** What the rules change in the value; undefined if it is valid. */
  const corrections = computed(() => {
    if (!rules) return undefined;
    const validValue = repaired(rules, withDefaults.value, defaults);
    return difference(withDefaults.value, validValue);
  });
  const value = computed((previousValue) => {
    // Without a profile, the last value stays, as the page can still be fading out.
    const keepsPrevious = !currentAddress() && previousValue !== undefined;
    const newValue = keepsPrevious ? previousValue : applyChanges(withDefaults.value, corrections.value);
    // An equal value is not replaced, so that Vue only renders those views again whose values have changed.
    return isSame(previousValue, newValue) ? previousValue : newValue;
  });

  const isReported = computed(() => {
    if (withEdits.value !== undefined) return hasFieldOf(defaults, withEdits.value);
    const isExpected = readProfile((address) => isUnreported(address, path()));
    return isExpected ? false : undefined;
  });

  return {
    value,
    changesFor(edit) {
      if (isReported.value === undefined) return {};
      if (!isReported.value) return recordWith(path(), edit);
      const correctedEdit = applyChanges(corrections.value, edit);
      return recordWith(path(), difference(withEdits.value, correctedEdit));
    },
    isReported,
  };
}
