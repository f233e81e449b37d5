import { computed, type ComputedRef } from 'vue';
import { isRecord, type PlainRecord } from '#common/plain-data.ts';
import type { ProfileSlot } from '#common/records/profile.ts';
import { isUntold, memberAt, storedAt, type ProfilePlace, type ProfileWay } from '../store/edits.ts';
import { store } from '../store/store.ts';
import { difference, isSame, merged, placedAt } from '../utils/plain-records.ts';
import { repaired, type Rules } from './repair.ts';

/** A part of a profile that a view edits. */
export interface Member<Value> {
  /** The path of the member in the profile, such as "Sticks.Left", or a function that returns it for the open slot. */
  at: ProfileWay | ((slot: ProfileSlot) => ProfileWay);
  /** The default: shown without a profile, and for fields that the profile lacks. */
  otherwise: Value;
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
export const pathOf = ({ at }: Member<unknown>, slot: ProfileSlot): ProfileWay =>
  typeof at === 'string' ? at : at(slot);

/** For views: shows a member of the profile that `currentAddress` returns. */
export function showMember(
  member: Member<unknown>,
  currentAddress: () => ProfilePlace | undefined,
): ShownMember {
  const { otherwise: defaults, rules } = member;
  const path = (): ProfileWay => pathOf(member, store.getters.getCurrentProfileIndex as ProfileSlot);
  const readProfile = <Result>(read: (address: ProfilePlace) => Result): Result | undefined => {
    const address = currentAddress();
    return address && read(address);
  };

  // Each step is cached on its own, as the player's edits change far more often than the stored value.
  const stored = computed(() => readProfile((address) => merged(undefined, storedAt(address, path()))));
  const withEdits = computed(() => readProfile((address) => memberAt(address, path(), stored.value)));
  const withDefaults = computed(() => merged(defaults, withEdits.value));
  const corrections = computed(
    () => rules && difference(withDefaults.value, repaired(rules, withDefaults.value, defaults)),
  );
  const value = computed((previousValue) => {
    // Without a profile, the last value stays, as the page can still be fading out.
    const keepsPrevious = !currentAddress() && previousValue !== undefined;
    const newValue = keepsPrevious ? previousValue : merged(withDefaults.value, corrections.value);
    // An equal value is not replaced, so that Vue only renders those views again whose values have changed.
    return isSame(previousValue, newValue) ? previousValue : newValue;
  });

  const isReported = computed(() => {
    const reported = withEdits.value;
    // A key's record can exist without the fields of this member: its mapping is known, but not its trigger settings.
    if (reported !== undefined)
      return !isRecord(defaults) || Object.keys(defaults).some((name) => name in Object(reported));
    return readProfile((address) => isUntold(address, path())) ? false : undefined;
  });

  return {
    value,
    changesFor(edit) {
      if (isReported.value === undefined) return {};
      const change = isReported.value ? difference(withEdits.value, merged(corrections.value, edit)) : edit;
      return placedAt(path(), change);
    },
    isReported,
  };
}
