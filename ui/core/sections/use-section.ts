import { computed, proxyRefs, ref } from 'vue';
import { isRecord, type PlainRecord } from '#common/plain-data.ts';
import type { ProfileSlot } from '#common/records/profile.ts';
import type { Slot } from '#common/store/devices.ts';
import { onBus } from '../messages/buses.ts';
import { rendererIpc } from '../messages/renderer-ipc.ts';
import { saveEdit } from '../messages/save-edits.ts';
import { memberAt, openPlace } from '../store/edits.ts';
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

interface SectionOptions {
  /** The profile, where it is not that of the open slot. */
  profile?: Slot;
  /** What follows is saved by itself after such a change. */
  savesWhatFollows?: boolean;
  /** The sections that a reset of the view sets back. */
  reset?: string | string[];
}

/**
 * Parts of the current profile as the player left them. All views of a part agree, and an edit stays with the device
 * and the slot that were open when it was made.
 */
export function useSection<Values extends object>(
  members: { readonly [Name in keyof Values]: Member<Values[Name]> },
  { profile, savesWhatFollows, reset }: SectionOptions = {},
) {
  const all = members as Readonly<Record<string, Member<unknown>>>;

  const modelNow = (): string | undefined => store.getters.getCurrentDevice?.productType;
  const model = modelNow();

  /** Where the members are now. While a page fades out, another model can be there already. */
  function locate() {
    const open = modelNow() === model ? openPlace() : undefined;
    const wayTo = ({ at }: Member<unknown>): string => (typeof at === 'string' ? at : at(open!.slot));
    return open && { place: { deviceId: open.deviceId, slot: profile ?? open.slot }, wayTo };
  }

  const hasChanged = ref(false);
  function followsFrom({ otherwise, follows }: Member<unknown>, held: unknown): unknown {
    const value = merged(otherwise, held);
    return difference(value, follows?.(value, hasChanged.value));
  }

  function shown(member: Member<unknown>): unknown {
    const here = locate();
    const held = here && memberAt(here.place, here.wayTo(member));
    return merged(merged(member.otherwise, held), followsFrom(member, held));
  }

  const values = Object.entries(all).map(([name, member]) => {
    const value = computed((before) => {
      if (before !== undefined && !locate()) return before;
      const now = shown(member);
      // So that only those views are drawn again that an edit is about.
      return isSame(before, now) ? before : now;
    });
    return [name, value] as const;
  });

  /** What differs from the profile once these are in it, and all that is saved with it. */
  function editsFor(changes: PlainRecord) {
    const here = locate();
    if (!here) return undefined;
    let edits: PlainRecord | undefined;
    for (const name of Object.keys(changes)) {
      const member = all[name]!;
      const held = memberAt(here.place, here.wayTo(member));
      const wanted = merged(followsFrom(member, held), changes[name]);
      const made = held === undefined ? held : difference(held, wanted);
      if (made !== undefined) edits = merged(edits, placedAt(here.wayTo(member), made)) as PlainRecord;
    }
    const saved = Object.values(all).map((member) => [here.wayTo(member), fieldsOf(member)] as const);
    return edits && ([here.place, edits, Object.fromEntries(saved)] as const);
  }

  let followed: unknown;
  function change(changes: Changes<Values>): void {
    followed = undefined;
    const edits = editsFor(changes as PlainRecord);
    if (edits) saveEdit(...edits);
  }

  onBus('RequireSync', () => {
    hasChanged.value = true;
    if (!savesWhatFollows) return;
    const edits = editsFor(Object.fromEntries(Object.keys(all).map((name) => [name, undefined])));
    // It also comes after an edit that the driver has refused, which must not be made for ever.
    if (edits && !isSame(edits, followed)) saveEdit(...edits);
    followed = edits;
  });

  if (reset !== undefined)
    onBus('ResetPageSetting', (holder) => {
      const deviceId = openPlace()?.deviceId;
      if (deviceId) rendererIpc.sendResetProfile(holder, deviceId, { type: reset });
    });

  return { values: proxyRefs(Object.fromEntries(values)) as Readonly<Values>, change };
}

const fieldsOf = ({ otherwise }: Member<unknown>): string[] | undefined =>
  isRecord(otherwise) ? Object.keys(otherwise) : undefined;
