import { computed, onBeforeUnmount, watch } from 'vue';
import { describeMapping } from '#common/key-mapping.ts';
import type { KeyProfile, Macro } from '#common/records/profile.ts';
import { findDevice } from '#common/store/devices.ts';
import { Bus, EventBus } from '#ui/core/messages/buses.ts';
import { rendererIpc } from '#ui/core/messages/renderer-ipc.ts';
import { saveMember } from '#ui/core/messages/save-edits.ts';
import {
  editedValue,
  currentProfileAddress,
  type ProfileAddress,
  type ProfilePath,
} from '#ui/core/store/edits.ts';
import { isRecordingMacro } from '#ui/core/store/macro-recording.ts';
import { store } from '#ui/core/store/store.ts';
import { difference, isSame } from '#ui/core/utils/plain-records.ts';
import type { KeyEntry } from './key-entry.ts';
import type { MacroModel } from './macro-models.ts';

/** The steps of a recording can arrive this long after its end, in ms. */
const STEPS_TIMEOUT = 10_000;

/** A recording whose steps have not arrived yet. */
interface PendingRecording {
  /** The profile, and the path of the key's entry in that profile. */
  address: ProfileAddress;
  path: ProfilePath;
  /** The macro as the player has last set it. Some controllers reset how a macro is played when they record it. */
  macro?: Macro;
  /** The mapping that the player has picked since the recording. It replaces the recorded steps when they arrive. */
  pickedMapping?: KeyEntry['key'];
}

/**
 * By device, slot and key. Kept outside the view of the key: that can close before the steps arrive, and even be open
 * again by then.
 */
const pendingRecordings = new Map<string, PendingRecording>();

// Open views have added their listeners later, so they are called first, and still find their recording pending.
Bus.on('RequireSync', () => {
  for (const [id, { address, path, macro, pickedMapping }] of pendingRecordings) {
    const entry = editedValue(address, path) as KeyProfile | undefined;
    if (!entry?.macro?.steps.length || isSame(entry.macro.steps, macro?.steps)) continue;
    pendingRecordings.delete(id);
    // The recorded steps replace all targets, and are played with the settings that the player has chosen.
    const recordedEntry = { key: describeMapping([], entry.macro), macro: { ...macro, steps: undefined } };
    const changes = pickedMapping ? { key: pickedMapping, macro } : difference(entry, recordedEntry);
    if (changes) saveMember(address, path, changes);
  }
});

// The macros of the new profile would be mistaken for recorded ones.
EventBus.on('ProfileReplaced', () => pendingRecordings.clear());

/** Lets the controller record the macro of a key. For the view of that key: when it closes, the recording ends. */
export function useRecording(key: string, codes: MacroModel['recording']) {
  const address = currentProfileAddress();
  const deviceId = address?.deviceId;
  const id = JSON.stringify([deviceId, address?.slot, key]);
  const device = computed(() => findDevice(store.state.AppModel, deviceId));
  const isRecording = computed(() => !!codes && isRecordingMacro(device.value));

  function sendRecordState(recordState = 0): void {
    if (deviceId) rendererIpc.sendCommonReq('reqSetMacroRecordStatus', deviceId, { key, recordState });
  }
  /** The recording was requested, and the controller has not confirmed yet that it records. */
  let isStarting = false;
  watch(isRecording, (isOn) => {
    isStarting = false;
    if (!isOn) startStepsTimeout();
  });

  function startStepsTimeout(): void {
    const recording = pendingRecordings.get(id);
    setTimeout(() => pendingRecordings.get(id) === recording && pendingRecordings.delete(id), STEPS_TIMEOUT);
  }

  function endRecording(): void {
    if (isRecording.value || isStarting) sendRecordState(codes?.leave);
    isStarting = false;
    startStepsTimeout();
  }
  onBeforeUnmount(endRecording);

  return {
    isRecording,
    /** The key whose macro is recorded. Pressing this key on the controller also ends the recording. */
    recordedKey: computed(() => String(device.value?.state.recordKey || key)),
    /** Whether the steps of a recording may still arrive. */
    isPending: (): boolean => pendingRecordings.has(id),
    endRecording,
    /**
     * Call when the player has edited the key. `hasNewSteps` is true if they have changed the steps of the macro, or
     * replaced it by other targets. That ends a recording, whose steps are dropped when they arrive.
     */
    noteEdit(entry: KeyEntry, hasNewSteps: boolean): void {
      const recording = pendingRecordings.get(id);
      if (recording)
        Object.assign(recording, { macro: entry.macro }, hasNewSteps && { pickedMapping: entry.key });
      if (hasNewSteps) endRecording();
    },
    toggleRecording(macro: Macro): void {
      isStarting = !isRecording.value;
      if (address && isStarting) pendingRecordings.set(id, { address, path: `KeyProfiles.${key}`, macro });
      sendRecordState(isStarting ? codes?.start : codes?.stop);
    },
  };
}
