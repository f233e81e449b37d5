import { computed, type ComputedRef, type Ref } from 'vue';
import { isRecord, type PlainRecord } from '#common/plain-data.ts';
import type { ProfileSlot } from '#common/records/profile.ts';
import { memberAt, storedAt, type Place } from '../store/edits.ts';
import { store } from '../store/store.ts';
import { difference, isSame, merged, placedAt, type Changes } from '../utils/plain-records.ts';

/** A part of a profile that a view edits. */
export interface Member<Value> {
  /** Its way through the profile, such as "Sticks.Left". What each slot has elsewhere gives it by the open slot. */
  at: string | ((slot: ProfileSlot) => string);
  /** Shown without a profile, and in place of what one lacks. Its fields are those that are saved. */
  otherwise: Value;
  /**
   * What follows from the value, or mends it. It is shown, and saved with the next edit of the member. `hasChanged`
   * once the controller, a reset or another slot has changed the value under the view.
   */
  follows?(value: Value, hasChanged: boolean): Changes<Value>;
}

export interface ShownMember {
  /** As the player left it; without a profile, as it was last. */
  value: ComputedRef<unknown>;
  /** Some of it as it lies in the profile. */
  placed(part: unknown): PlainRecord;
  /** What an edit changes in the profile, with all that follows: nothing when that does not hold the member. */
  edited(change: unknown): PlainRecord;
  /** Its way, and the fields that are saved with an edit. */
  saved(): [way: string, fields?: string[]];
}

export function showMember(
  { at, otherwise, follows }: Member<unknown>,
  placeNow: () => Place | undefined,
  hasChanged: Ref<boolean>,
): ShownMember {
  const way = (): string =>
    typeof at === 'string' ? at : at(store.getters.getCurrentProfileIndex as ProfileSlot);
  const inProfile = <Result>(read: (place: Place) => Result): Result | undefined => {
    const place = placeNow();
    return place && read(place);
  };

  // The store is read only when it has changed: edits are far more.
  const stored = computed(() => inProfile((place) => merged(undefined, storedAt(place, way()))));
  const held = computed(() => inProfile((place) => memberAt(place, way(), stored.value)));
  const read = computed(() => merged(otherwise, held.value));
  const following = computed(() => difference(read.value, follows?.(read.value, hasChanged.value)));
  const value = computed((before) => {
    const now = placeNow() || before === undefined ? merged(read.value, following.value) : before;
    // So that only those views are drawn again that an edit is about.
    return isSame(before, now) ? before : now;
  });

  const placed = (part: unknown): PlainRecord => placedAt(way(), part);
  return {
    value,
    placed,
    edited: (change) =>
      placed(held.value === undefined ? undefined : difference(held.value, merged(following.value, change))),
    saved: () => [way(), isRecord(otherwise) ? Object.keys(otherwise) : undefined],
  };
}
