import { computed, proxyRefs } from 'vue';
import type { PlainRecord } from '#common/plain-data.ts';
import type { ResetName, Slot } from '#common/records/profile.ts';
import { onBus } from '../messages/buses.ts';
import { saveEdit } from '../messages/save-edits.ts';
import { openPlace, type ProfilePlace } from '../store/edits.ts';
import { store } from '../store/store.ts';
import { isAbsent, mapFields, merged, type Changes } from '../utils/plain-records.ts';
import { markUntold } from './mark-untold.ts';
import { showMember, type Member, type ShownMember } from './member.ts';
import { resetSections } from './reset-sections.ts';

export type { Member };

interface SectionOptions {
  /** The profile, where it is not that of the open slot. */
  profile?: Slot;
  /** The sections that a reset of the view sets back. */
  reset?: ResetName | ResetName[];
}

export type Untold<Values> = { readonly [Name in keyof Values]?: '' | undefined };

const modelNow = (): string | undefined => store.getters.getCurrentDevice?.productType;

/**
 * Parts of the current profile as the player left them. All views of a part agree, and an edit stays with the device
 * and the slot that were open when it was made.
 */
export function useSection<Values extends object>(
  members: { readonly [Name in keyof Values]: Member<Values[Name]> },
  { profile, reset }: SectionOptions = {},
) {
  const model = modelNow();

  /** While a page fades out, another model can be there already. */
  function placeNow(): ProfilePlace | undefined {
    const open = modelNow() === model ? openPlace() : undefined;
    return open && { deviceId: open.deviceId, slot: profile ?? open.slot };
  }

  const shown = mapFields(members as Record<string, Member<unknown>>, (member) =>
    showMember(member, placeNow),
  );
  markUntold(() => Object.values(shown).map(({ isTold }) => isTold.value));
  const inProfile = (values: object, partOf: (member: ShownMember, value: unknown) => PlainRecord) =>
    Object.entries(values).reduce<unknown>(
      (parts, [name, value]) => merged(parts, partOf(shown[name]!, value)),
      {},
    ) as PlainRecord;

  if (reset !== undefined)
    onBus('ResetPageSetting', ({ answers }) => {
      if (placeNow()) answers.push(...resetSections(...[reset].flat()));
    });

  const mark = ({ isTold }: ShownMember) => computed(() => (isTold.value === false ? '' : undefined));

  return {
    values: proxyRefs(mapFields(shown, ({ value }) => value)) as Readonly<Values>,
    /** The attribute `data-untold` for what shows such a part, where the controller tells another one of the view. */
    untold: proxyRefs<object>(mapFields(shown, mark)) as Untold<Values>,
    change(changes: Changes<Values>): void {
      const place = placeNow();
      const edits = inProfile(changes, ({ edited }, value) => edited(value));
      if (place && !isAbsent(edits)) saveEdit(place, edits);
    },
  };
}
