import { onScopeDispose, reactive } from 'vue';
import { deepAssign, isRecord, type PlainRecord } from '#common/plain-data.ts';
import type { Profile, ProfileSlot } from '#common/records/profile.ts';
import { onBus } from '../messages/buses.ts';
import { rendererIpc } from '../messages/renderer-ipc.ts';
import { toPlain } from '../utils/to-plain.ts';
import { store } from '../store/store.ts';

/** Several changes of the profile in a row are followed by one save. */
const FOLLOW_UP_DELAY = 300;

interface SectionOptions<Sections> {
  /** Shown without a profile, and in place of what one lacks. */
  defaults: Sections;
  /** What the page edits of a profile, by the names of the sections in which it is saved. */
  read(profile: Profile): PlainRecord;
  /** What a reset of the page sets back. */
  resetType: string;
  /** The profile has changed under the page. Works out in the copy what follows, which is saved. */
  onChanged?(): void;
}

/**
 * A page's copy of the part of the profile that it edits. After a change of it, `save` brings it to the controller:
 * the last of a burst leaves, with what the copy holds by then.
 */
export function useSection<Sections extends object>(options: SectionOptions<Sections>) {
  const sections = reactive(toPlain(options.defaults)) as Sections;
  /** Where the copy is from. Another slot can be open before the page hears of it. */
  let slot: ProfileSlot | undefined;
  let followUp: ReturnType<typeof setTimeout> | undefined;

  function read(): boolean {
    const { getCurrentDevice: device, getCurrentProfile: profile } = store.getters;
    if (!device || !isRecord(profile)) return false;
    slot = device.currentProfileIndex;
    deepAssign(sections as PlainRecord, toPlain(options.read(profile as Profile)));
    return true;
  }

  function save(isEdit = true): void {
    clearTimeout(followUp);
    const deviceId = store.getters.getCurrentDevice?.deviceId;
    if (!deviceId) return;
    const request = { deviceId, profileIndex: slot, properties: sections as PlainRecord };
    if (isEdit) rendererIpc.sendDebounced('ProfileSectionRequest', request);
    else rendererIpc.send('ProfileSectionRequest', request);
  }

  onBus('ResetPageSetting', (holder) => {
    const deviceId = store.getters.getCurrentDevice?.deviceId;
    if (deviceId) rendererIpc.sendResetProfile(holder, deviceId, { type: options.resetType });
    return false;
  });

  onBus('RequireSync', () => {
    clearTimeout(followUp);
    // Not kept waiting among the edits: those leave before the next reading, and would undo what it is about.
    if (!read() || !options.onChanged) return;
    options.onChanged();
    followUp = setTimeout(() => save(false), FOLLOW_UP_DELAY);
  });
  onScopeDispose(() => clearTimeout(followUp));

  read();
  return { sections, save: () => save() };
}
