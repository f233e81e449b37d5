import { computed, onBeforeUnmount, watch } from 'vue';
import { findDevice } from '#common/store/devices.ts';
import { rendererIpc } from '#ui/core/messages/renderer-ipc.ts';
import { openPlace } from '#ui/core/store/edits.ts';
import { isRecordingMacro } from '#ui/core/store/macro-recording.ts';
import { store } from '#ui/core/store/store.ts';
import type { MacroModel } from './macro-models.ts';

/** For the view of a key: lets the controller record the key's macro, until the view goes. */
export function useRecording(key: string, codes: MacroModel['recording']) {
  const deviceId = openPlace()?.deviceId;
  const device = computed(() => findDevice(store.state.AppModel, deviceId));
  const isRecording = computed(() => !!codes && isRecordingMacro(device.value));

  function tell(recordState = 0): void {
    if (deviceId) rendererIpc.sendCommonReq('reqSetMacroRecordStatus', deviceId, { key, recordState });
  }
  /** The controller has not said yet that it records. */
  let isAwaited = false;
  watch(isRecording, () => void (isAwaited = false));
  onBeforeUnmount(() => void ((isRecording.value || isAwaited) && tell(codes?.leave)));

  return {
    isRecording,
    /** Pressing it ends the recording, too. */
    recordedKey: computed(() => String(device.value?.state.recordKey || key)),
    toggleRecording(): void {
      isAwaited = !isRecording.value;
      tell(isAwaited ? codes?.start : codes?.stop);
    },
  };
}
