import { computed, proxyRefs, ref } from 'vue';
import type { PlainRecord } from '#common/plain-data.ts';
import type { Slot } from '#common/store/devices.ts';
import { onBus } from '../messages/buses.ts';
import { rendererIpc } from '../messages/renderer-ipc.ts';
import { saveEdit } from '../messages/save-edits.ts';
import { openPlace, type Place } from '../store/edits.ts';
import { store } from '../store/store.ts';
import { isAbsent, isSame, type Changes } from '../utils/plain-records.ts';
import { editsOf, partsOf, savedWith, valueOf, type Member, type Members } from './member.ts';

export type { Member };

interface SectionOptions<Values> {
  /** The profile, where it is not that of the open slot. */
  profile?: Slot;
  /** What follows from a value is also saved by itself, once the value was changed under the view. */
  savesWhatFollows?: boolean;
  /** The sections that a reset of the view sets back. A view that has defaults of its own gives these. */
  reset?: string | string[] | (() => Changes<Values>);
}

const modelNow = (): string | undefined => store.getters.getCurrentDevice?.productType;

/**
 * Parts of the current profile as the player left them. All views of a part agree, and an edit stays with the device
 * and the slot that were open when it was made.
 */
export function useSection<Values extends object>(
  members: { readonly [Name in keyof Values]: Member<Values[Name]> },
  { profile, savesWhatFollows, reset }: SectionOptions<Values> = {},
) {
  const all = members as Members;
  const hasChanged = ref(false);
  const model = modelNow();

  /** While a page fades out, another model can be there already. */
  function placeNow(): Place | undefined {
    const open = modelNow() === model ? openPlace() : undefined;
    return open && { deviceId: open.deviceId, slot: profile ?? open.slot };
  }

  const shown = Object.entries(all).map(([name, member]) => {
    const value = computed((before) => {
      const place = placeNow();
      const now = place || before === undefined ? valueOf(member, place, hasChanged.value) : before;
      // So that only those views are drawn again that an edit is about.
      return isSame(before, now) ? before : now;
    });
    return [name, value] as const;
  });

  let last: unknown;
  function save(values: PlainRecord, isWished: boolean): void {
    const place = placeNow();
    const edits = place && editsOf(all, place, values, hasChanged.value);
    // What the driver refuses makes the views follow again. They must not ask for it for ever.
    if (isAbsent(edits) || (!isWished && isSame(last, [place, edits]))) return;
    last = [place, edits];
    saveEdit(place!, edits!, savedWith(all));
  }

  onBus('RequireSync', () => {
    hasChanged.value = true;
    if (savesWhatFollows) save(Object.fromEntries(Object.keys(all).map((name) => [name, undefined])), false);
  });

  if (reset !== undefined)
    onBus('ResetPageSetting', ({ answers }) => {
      const place = placeNow();
      const wish = typeof reset === 'function' ? partsOf(all, reset() as PlainRecord) : reset;
      if (place) answers.push(rendererIpc.resetProfile(place, wish));
    });

  return {
    values: proxyRefs(Object.fromEntries(shown)) as Readonly<Values>,
    change: (values: Changes<Values>): void => save(values as PlainRecord, true),
  };
}
