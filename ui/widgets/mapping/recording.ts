import { computed, onBeforeUnmount, watch } from 'vue';
import { describeMapping } from '#common/key-mapping.ts';
import type { KeyProfile, Macro } from '#common/records/profile.ts';
import { findDevice } from '#common/store/devices.ts';
import { Bus } from '#ui/core/messages/buses.ts';
import { rendererIpc } from '#ui/core/messages/renderer-ipc.ts';
import { saveMember } from '#ui/core/messages/save-edits.ts';
import { memberAt, openPlace, type ProfileWay } from '#ui/core/store/edits.ts';
import { isRecordingMacro } from '#ui/core/store/macro-recording.ts';
import { store } from '#ui/core/store/store.ts';
import { difference, isSame } from '#ui/core/utils/plain-records.ts';
import type { MacroModel } from './macro-models.ts';

/** How long after its view has gone the steps of a recording can come, in ms. */
const LONGEST_WAIT = 10_000;

/** For the view of a key: lets the controller record the key's macro, until the view goes. */
export function useRecording(key: string, codes: MacroModel['recording']) {
  const place = openPlace();
  const deviceId = place?.deviceId;
  const device = computed(() => findDevice(store.state.AppModel, deviceId));
  const isRecording = computed(() => !!codes && isRecordingMacro(device.value));

  function tell(recordState = 0): void {
    if (deviceId) rendererIpc.sendCommonReq('reqSetMacroRecordStatus', deviceId, { key, recordState });
  }
  /** The controller has not said yet that it records. */
  let isAwaited = false;
  watch(isRecording, () => void (isAwaited = false));

  /** The macro before the recording, as the player left it. */
  let replaced: Macro | undefined;
  let stopWaiting = (): void => {};

  /** Some controllers forget how a macro is played when they record it. It also takes the place of all targets. */
  function finishRecorded(): void {
    const way: ProfileWay = `KeyProfiles.${key}`;
    const entry = place && (memberAt(place, way) as KeyProfile | undefined);
    if (!entry?.macro?.steps.length || isSame(entry.macro.steps, replaced?.steps)) return;
    stopWaiting();
    const macro = { ...replaced, steps: undefined };
    const changes = difference(entry, { key: describeMapping([], entry.macro), macro });
    if (changes) saveMember(place!, way, changes);
  }

  onBeforeUnmount(() => {
    if (isRecording.value || isAwaited) tell(codes?.leave);
    setTimeout(stopWaiting, LONGEST_WAIT);
  });

  return {
    isRecording,
    /** Pressing it ends the recording, too. */
    recordedKey: computed(() => String(device.value?.state.recordKey || key)),
    /** Notes what the player makes of the macro. */
    keepMacro: (macro?: Macro): void => void (replaced = macro),
    toggleRecording(macro: Macro): void {
      isAwaited = !isRecording.value;
      if (isAwaited) {
        replaced = macro;
        stopWaiting();
        stopWaiting = Bus.on('RequireSync', finishRecorded);
      }
      tell(isAwaited ? codes?.start : codes?.stop);
    },
  };
}
