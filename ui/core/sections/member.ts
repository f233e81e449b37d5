import { isRecord, type PlainRecord } from '#common/plain-data.ts';
import type { ProfileSlot } from '#common/records/profile.ts';
import type { SavedMembers } from '../messages/save-edits.ts';
import { memberAt, type Place } from '../store/edits.ts';
import { store } from '../store/store.ts';
import { difference, merged, placedAt, type Changes } from '../utils/plain-records.ts';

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

export type Members = Readonly<Record<string, Member<unknown>>>;

const wayTo = ({ at }: Member<unknown>): string =>
  typeof at === 'string' ? at : at(store.getters.getCurrentProfileIndex as ProfileSlot);

/** What the profile lacks or has wrong is filled in. */
export function valueOf(member: Member<unknown>, place: Place | undefined, hasChanged: boolean): unknown {
  const value = merged(member.otherwise, place && memberAt(place, wayTo(member)));
  return merged(value, member.follows?.(value, hasChanged));
}

/** Values of members as they lie in the profile. */
export const partsOf = (members: Members, values: PlainRecord): PlainRecord =>
  Object.entries(values).reduce<unknown>(
    (parts, [name, value]) => merged(parts, placedAt(wayTo(members[name]!), value)),
    {},
  ) as PlainRecord;

/** What changes in a profile with these values and all that follows, as far as it holds the members. */
export function editsOf(
  members: Members,
  place: Place,
  values: PlainRecord,
  hasChanged: boolean,
): PlainRecord {
  const edits = Object.keys(values).map((name) => {
    const member = members[name]!;
    const held = memberAt(place, wayTo(member));
    if (held === undefined) return [name, undefined];
    const read = merged(member.otherwise, held);
    const follows = difference(read, member.follows?.(read, hasChanged));
    return [name, difference(held, merged(follows, values[name]))];
  });
  return partsOf(members, Object.fromEntries(edits));
}

/** The fields of all members are saved together. */
export const savedWith = (members: Members): SavedMembers =>
  Object.fromEntries(
    Object.values(members).map((member) => [
      wayTo(member),
      isRecord(member.otherwise) ? Object.keys(member.otherwise) : undefined,
    ]),
  );
