import { computed, proxyRefs } from 'vue';
import type { PlainRecord } from '#common/plain-data.ts';
import type { ResetName, Slot } from '#common/records/profile.ts';
import { onBus } from '../messages/buses.ts';
import { saveEdit } from '../messages/save-edits.ts';
import { currentProfileAddress, type ProfileAddress } from '../store/edits.ts';
import { store } from '../store/store.ts';
import { isAbsent, mapFields, applyChanges, type Changes } from '../utils/plain-records.ts';
import { markUnreported } from './mark-unreported.ts';
import { showMember, type Member, type ShownMember } from './member.ts';
import { resetSections } from './reset-sections.ts';

export type { Member };

interface SectionOptions {
  /** The profile that holds the members. By default, this is the profile of the open slot. */
  profile?: Slot;
  /** The sections that the view resets when the player resets the page. */
  reset?: ResetName | ResetName[];
}

/** For each member the value of its attribute `data-unreported`: set until the controller has reported the member. */
export type Unreported<Values> = { readonly [Name in keyof Values]?: '' | undefined };

const currentModel = (): string | undefined => store.getters.getCurrentDevice?.productType;

/**
 * For views: shows and edits members of the current controller's profile. All views that show the same member agree,
 * and an edit is saved to the controller and the slot that were open when the player made it.
 */
export function useSection<Values extends object>(
  members: { readonly [Name in keyof Values]: Member<Values[Name]> },
  { profile, reset }: SectionOptions = {},
) {
  const model = currentModel();

  /** The profile to show and edit. Undefined while the page fades out after another model was opened. */
  function currentAddress(): ProfileAddress | undefined {
    const slotAddress = currentModel() === model ? currentProfileAddress() : undefined;
    return slotAddress && { deviceId: slotAddress.deviceId, slot: profile ?? slotAddress.slot };
  }

  const shownMembers = mapFields(members as Record<string, Member<unknown>>, (member) =>
    showMember(member, currentAddress),
  );
  markUnreported(() => Object.values(shownMembers).map(({ isReported }) => isReported.value));

  if (reset !== undefined)
    onBus('ResetPageSetting', ({ answers }) => {
      if (!currentAddress()) return;
      const results = resetSections(...[reset].flat());
      answers.push(...results);
    });

  const unreportedMark = ({ isReported }: ShownMember) =>
    computed(() => (isReported.value === false ? '' : undefined));

  return {
    values: proxyRefs(mapFields(shownMembers, ({ value }) => value)) as Readonly<Values>,
    /**
     * Bind these as `data-unreported` to the elements that show one member each. They are then dimmed even if the
     * controller has reported other members of the view.
     */
    unreported: proxyRefs<object>(mapFields(shownMembers, unreportedMark)) as Unreported<Values>,
    /** Saves edits of the player. They may contain any part of the members. */
    change(edits: Changes<Values>): void {
      const address = currentAddress();
      let changes: PlainRecord = {};
      for (const [name, edit] of Object.entries(edits))
        changes = applyChanges(changes, shownMembers[name]!.changesFor(edit)) as PlainRecord;
      if (address && !isAbsent(changes)) saveEdit(address, changes);
    },
  };
}
