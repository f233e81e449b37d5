import { computed, proxyRefs } from 'vue';
import type { PlainObject } from '#common/plain-data.ts';
import type { ResetName, Slot } from '#common/records/profile.ts';
import { onBus } from '../messages/buses.ts';
import { saveEdit } from '../messages/save-edits.ts';
import { currentProfileAddress, type ProfileAddress } from '../store/edits.ts';
import { store } from '../store/store.ts';
import { isAbsent, mapValues, applyChanges, type Changes } from '../utils/plain-objects.ts';
import { markUnreported } from './mark-unreported.ts';
import { showMember, type ProfileMember, type ShownMember } from './member.ts';
import { resetSections } from './reset-sections.ts';

export type { ProfileMember };

interface SectionOptions {
  /** The slot whose profile the view shows. By default, the open slot. */
  slot?: Slot;
  /** The sections that the view resets when the player resets the page. */
  reset?: ResetName | ResetName[];
}

/** The attribute `data-unreported` of each member: '' until the controller has reported the member. */
export type Unreported<Values> = { readonly [Name in keyof Values]?: '' | undefined };

const currentModel = (): string | undefined => store.getters.getCurrentDevice?.productType;

/**
 * For views: shows and edits sections of the current controller's profile, or parts of them. All views show an edit at
 * once. The edit is saved to the controller and the slot that were open when the player made it.
 */
export function useSection<Values extends object>(
  members: { readonly [Name in keyof Values]: ProfileMember<Values[Name]> },
  { slot, reset }: SectionOptions = {},
) {
  const model = currentModel();

  /**
   * The profile that the view shows. Undefined without a controller, and while the page fades out after another model
   * was opened.
   */
  function currentAddress(): ProfileAddress | undefined {
    const openProfile = currentModel() === model ? currentProfileAddress() : undefined;
    return openProfile && { deviceId: openProfile.deviceId, slot: slot ?? openProfile.slot };
  }

  const shownMembers = mapValues(members as Record<string, ProfileMember<unknown>>, (member) =>
    showMember(member, currentAddress),
  );
  markUnreported(() => Object.values(shownMembers).map(({ isReported }) => isReported.value));

  // When the player resets the page, each view on it resets its own sections.
  if (reset !== undefined) {
    const sectionNames = [reset].flat();
    onBus('ResetPageSetting', ({ pendingResults }) => {
      const hasProfile = currentAddress() !== undefined;
      if (hasProfile) pendingResults.push(...resetSections(...sectionNames));
    });
  }

  const unreportedMark = ({ isReported }: ShownMember) =>
    computed(() => (isReported.value === false ? '' : undefined));

  return {
    values: proxyRefs(mapValues(shownMembers, ({ value }) => value)) as Readonly<Values>,
    /** For elements that show one member each: dims them even if the view's other members are reported. */
    unreported: proxyRefs<object>(mapValues(shownMembers, unreportedMark)) as Unreported<Values>,
    /** Saves edits of the player, by the members' names. An edit only needs the settings that it changes. */
    change(edits: Changes<Values>): void {
      const address = currentAddress();
      let changes: PlainObject = {};
      for (const [name, edit] of Object.entries(edits)) {
        const memberChanges = shownMembers[name]!.changesFor(edit);
        changes = applyChanges(changes, memberChanges) as PlainObject;
      }
      if (address && !isAbsent(changes)) saveEdit(address, changes);
    },
  };
}
