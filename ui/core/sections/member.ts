import { computed, type ComputedRef } from 'vue';
import { isRecord, type PlainRecord } from '#common/plain-data.ts';
import type { ProfileSlot } from '#common/records/profile.ts';
import { isUntold, memberAt, storedAt, type ProfilePlace, type ProfileWay } from '../store/edits.ts';
import { store } from '../store/store.ts';
import { difference, isSame, merged, placedAt } from '../utils/plain-records.ts';
import { repaired, type Rules } from './repair.ts';

/** A part of a profile that a view edits. */
export interface Member<Value> {
  /** Its way through the profile, such as "Sticks.Left". What each slot has elsewhere gives it by the open slot. */
  at: ProfileWay | ((slot: ProfileSlot) => ProfileWay);
  /** Shown without a profile, and in place of what one lacks. */
  otherwise: Value;
  /** Where the controller may give values that make no sense. What is shown instead is saved with the next edit. */
  rules?: Rules;
}

export interface ShownMember {
  /** As the player left it; without a profile, as it was last. */
  value: ComputedRef<unknown>;
  /** What an edit changes in the profile: nothing when that does not have the member. */
  edited(change: unknown): PlainRecord;
  /** False when the controller has it, but has not told it; undefined when it has none. */
  isTold: ComputedRef<boolean | undefined>;
}

/** Where a member lies in the profile while this slot is open. */
export const wayOf = ({ at }: Member<unknown>, slot: ProfileSlot): ProfileWay =>
  typeof at === 'string' ? at : at(slot);

export function showMember(member: Member<unknown>, placeNow: () => ProfilePlace | undefined): ShownMember {
  const { otherwise, rules } = member;
  const way = (): ProfileWay => wayOf(member, store.getters.getCurrentProfileIndex as ProfileSlot);
  const inProfile = <Result>(read: (place: ProfilePlace) => Result): Result | undefined => {
    const place = placeNow();
    return place && read(place);
  };

  // The store is read only when it has changed: edits are far more.
  const stored = computed(() => inProfile((place) => merged(undefined, storedAt(place, way()))));
  const held = computed(() => inProfile((place) => memberAt(place, way(), stored.value)));
  const read = computed(() => merged(otherwise, held.value));
  const mended = computed(() => rules && difference(read.value, repaired(rules, read.value, otherwise)));
  const value = computed((before) => {
    const now = placeNow() || before === undefined ? merged(read.value, mended.value) : before;
    // So that only those views are drawn again that an edit is about.
    return isSame(before, now) ? before : now;
  });

  const isTold = computed(() => {
    // A key can be told without what it does as a trigger.
    if (held.value !== undefined)
      return !isRecord(otherwise) || Object.keys(otherwise).some((name) => name in Object(held.value));
    return inProfile((place) => isUntold(place, way())) ? false : undefined;
  });

  const placed = (part: unknown): PlainRecord => placedAt(way(), part);
  return {
    value,
    edited(change) {
      if (isTold.value) return placed(difference(held.value, merged(mended.value, change)));
      return placed(isTold.value === false ? change : undefined);
    },
    isTold,
  };
}
