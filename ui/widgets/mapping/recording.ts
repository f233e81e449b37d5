import { computed, onBeforeUnmount, watch } from 'vue';
import { describeMapping } from '#common/key-mapping.ts';
import type { KeyProfile, Macro } from '#common/records/profile.ts';
import { findDevice } from '#common/store/devices.ts';
import { Bus, EventBus } from '#ui/core/messages/buses.ts';
import { rendererIpc } from '#ui/core/messages/renderer-ipc.ts';
import { saveMember } from '#ui/core/messages/save-edits.ts';
import { memberAt, openPlace, type ProfilePlace, type ProfileWay } from '#ui/core/store/edits.ts';
import { isRecordingMacro } from '#ui/core/store/macro-recording.ts';
import { store } from '#ui/core/store/store.ts';
import { difference, isSame } from '#ui/core/utils/plain-records.ts';
import type { KeyEntry } from './key-entry.ts';
import type { MacroModel } from './macro-models.ts';

/** How long after its end the steps of a recording can come, in ms. */
const LONGEST_WAIT = 10_000;

/** A key whose recorded steps are still to come. */
interface Awaited {
  place: ProfilePlace;
  way: ProfileWay;
  /** As the player left it. Some controllers forget how a macro is played when they record it. */
  macro?: Macro;
  /** What the player has picked since, in place of the steps. */
  picked?: KeyEntry['key'];
}

/** By device, slot and key: the view of a key can go before its steps come, and be back by then. */
const awaited = new Map<string, Awaited>();

// Views hear first, as they are newer.
Bus.on('RequireSync', () => {
  for (const [id, { place, way, macro, picked }] of awaited) {
    const entry = memberAt(place, way) as KeyProfile | undefined;
    if (!entry?.macro?.steps.length || isSame(entry.macro.steps, macro?.steps)) continue;
    awaited.delete(id);
    // A macro takes the place of all targets.
    const played = { key: describeMapping([], entry.macro), macro: { ...macro, steps: undefined } };
    const changes = picked ? { key: picked, macro } : difference(entry, played);
    if (changes) saveMember(place, way, changes);
  }
});

// Its macros would look like recorded ones.
EventBus.on('ProfileReplaced', () => awaited.clear());

/** For the view of a key: lets the controller record the key's macro, until the view goes. */
export function useRecording(key: string, codes: MacroModel['recording']) {
  const place = openPlace();
  const deviceId = place?.deviceId;
  const id = JSON.stringify([deviceId, place?.slot, key]);
  const device = computed(() => findDevice(store.state.AppModel, deviceId));
  const isRecording = computed(() => !!codes && isRecordingMacro(device.value));

  function tell(recordState = 0): void {
    if (deviceId) rendererIpc.sendCommonReq('reqSetMacroRecordStatus', deviceId, { key, recordState });
  }
  /** The controller has not said yet that it records. */
  let isBegun = false;
  watch(isRecording, (isOn) => {
    isBegun = false;
    if (!isOn) awaitNoLonger();
  });

  function awaitNoLonger(): void {
    const last = awaited.get(id);
    setTimeout(() => awaited.get(id) === last && awaited.delete(id), LONGEST_WAIT);
  }

  function leaveRecording(): void {
    if (isRecording.value || isBegun) tell(codes?.leave);
    isBegun = false;
    awaitNoLonger();
  }
  onBeforeUnmount(leaveRecording);

  return {
    isRecording,
    /** Pressing it ends the recording, too. */
    recordedKey: computed(() => String(device.value?.state.recordKey || key)),
    isAwaited: (): boolean => awaited.has(id),
    leaveRecording,
    /** Notes what the player makes of the key. What is picked in place of the recorded steps counts, also when they come later. */
    keep(entry: KeyEntry, isPicked: boolean): void {
      const news = awaited.get(id);
      if (news) Object.assign(news, { macro: entry.macro }, isPicked && { picked: entry.key });
      if (isPicked) leaveRecording();
    },
    toggleRecording(macro: Macro): void {
      isBegun = !isRecording.value;
      if (place && isBegun) awaited.set(id, { place, way: `KeyProfiles.${key}`, macro });
      tell(isBegun ? codes?.start : codes?.stop);
    },
  };
}
