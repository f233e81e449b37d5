import { computed, onBeforeUnmount, watch } from 'vue';
import { describeMapping } from '#common/key-mapping.ts';
import type { Macro } from '#common/records/profile.ts';
import { findDevice } from '#common/store/devices.ts';
import { Bus, EventBus } from '#ui/core/messages/buses.ts';
import { rendererIpc } from '#ui/core/messages/renderer-ipc.ts';
import { saveSetting } from '#ui/core/messages/save-edits.ts';
import {
  editedValue,
  currentProfileAddress,
  type ProfileAddress,
  type ProfilePath,
} from '#ui/core/store/edits.ts';
import { isRecordingMacro } from '#ui/core/store/macro-recording.ts';
import { store } from '#ui/core/store/store.ts';
import { difference, isSame } from '#ui/core/utils/plain-objects.ts';
import type { KeyEntry } from './key-entry.ts';
import type { MacroModel } from './macro-models.ts';

/** How long recorded steps can still arrive after the end of a recording, in ms. */
const STEPS_TIMEOUT = 10_000;

/** A recording whose steps haven't arrived from the controller yet. */
interface PendingRecording {
  profileAddress: ProfileAddress;
  entryPath: ProfilePath;
  /**
   * The key's macro before the steps arrive. It says how to play them, which some controllers reset when they record.
   */
  macro?: Macro;
  /** What the player has mapped the key to since the recording began. This mapping must replace the recorded steps. */
  pickedMapping?: KeyEntry['key'];
}

/**
 * The recordings whose steps haven't arrived yet, by device, slot and key. They are kept here, since the view of a key
 * can close before the steps arrive.
 */
const pendingRecordings = new Map<string, PendingRecording>();

/** What must still change in a key's settings after the recorded steps have arrived. Undefined if nothing must. */
function correctionsAfterRecording(entry: KeyEntry, { macro, pickedMapping }: PendingRecording): unknown {
  // A mapping that the player has picked since the recording began replaces the recorded steps.
  if (pickedMapping) return { key: pickedMapping, macro };
  // The recorded steps replace all targets. How the steps are played stays as the player has set it.
  const playSettings = { ...macro, steps: undefined };
  return difference(entry, { key: describeMapping([], entry.macro), macro: playSettings });
}

/**
 * Called when profiles have changed. When the recorded steps of a key arrive, its targets and the way in which the
 * macro is played can be wrong. This corrects them.
 */
function finishRecordings(): void {
  for (const [id, recording] of pendingRecordings) {
    const { profileAddress, entryPath, macro: macroBefore } = recording;
    const entry = editedValue(profileAddress, entryPath) as KeyEntry | undefined;
    const steps = entry?.macro?.steps ?? [];
    const haveStepsArrived = steps.length > 0 && !isSame(steps, macroBefore?.steps);
    if (!entry || !haveStepsArrived) continue;
    pendingRecordings.delete(id);
    const corrections = correctionsAfterRecording(entry, recording);
    if (corrections) saveSetting(profileAddress, entryPath, corrections);
  }
}
// The newest listener gets an event first. So an open view of the key gets this event before `finishRecordings`, while
// `isPending` still returns true.
Bus.on('RequireSync', finishRecordings);

// A new profile replaces a slot. Its macros must not be mistaken for recorded ones.
EventBus.on('ProfileReplaced', () => pendingRecordings.clear());

/**
 * Lets the view of a key record a macro on the controller. `codes` start and end a recording, and are undefined for
 * models that can't record.
 */
export function useRecording(key: string, codes: MacroModel['recordingCodes']) {
  const address = currentProfileAddress();
  const deviceId = address?.deviceId;
  const id = JSON.stringify([deviceId, address?.slot, key]);
  const device = computed(() => findDevice(store.state.AppModel, deviceId));
  const isRecording = computed(() => !!codes && isRecordingMacro(device.value));

  /** Starts or ends the recording on the controller. `recordState` is one of the `codes`. */
  function sendRecordState(recordState = 0): void {
    if (deviceId) rendererIpc.sendCommonReq('reqSetMacroRecordStatus', deviceId, { key, recordState });
  }
  /** Whether a recording was started, but the controller hasn't confirmed it yet. */
  let isStarting = false;
  watch(isRecording, (isOn) => {
    isStarting = false;
    if (!isOn) startStepsTimeout();
  });

  /** Forgets the recording if its steps don't arrive in time. */
  function startStepsTimeout(): void {
    const endedRecording = pendingRecordings.get(id);
    setTimeout(() => {
      // By then, the player can have started a new recording for the same key, which must not be forgotten.
      if (pendingRecordings.get(id) === endedRecording) pendingRecordings.delete(id);
    }, STEPS_TIMEOUT);
  }

  /** Ends a running recording. The steps that were recorded until then can still arrive. */
  function endRecording(): void {
    if (isRecording.value || isStarting) sendRecordState(codes?.cancel);
    isStarting = false;
    startStepsTimeout();
  }
  onBeforeUnmount(endRecording);

  return {
    isRecording,
    /** The key that the player can press to end the recording. */
    recordedKey: computed(() => String(device.value?.state.recordKey || key)),
    /** Whether recorded steps for the key can still arrive. */
    isPending: (): boolean => pendingRecordings.has(id),
    endRecording,
    /**
     * Call after each edit of the player, so that recorded steps don't overwrite it. New steps or new targets also end
     * the recording.
     */
    protectEdit(entry: KeyEntry, hasNewSteps: boolean): void {
      const recording = pendingRecordings.get(id);
      if (recording) recording.macro = entry.macro;
      if (!hasNewSteps) return;
      if (recording) recording.pickedMapping = entry.key;
      endRecording();
    },
    /** Starts or ends a recording. `macro` says how the recorded steps will be played. */
    toggleRecording(macro: Macro): void {
      isStarting = !isRecording.value;
      if (address && isStarting) {
        const entryPath: ProfilePath = `KeyProfiles.${key}`;
        pendingRecordings.set(id, { profileAddress: address, entryPath, macro });
      }
      sendRecordState(isStarting ? codes?.start : codes?.stop);
    },
  };
}
