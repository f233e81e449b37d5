import { computed, onScopeDispose, ref, type Ref } from 'vue';
import type { DeviceRequestType } from '#common/messages.ts';
import { t, type MessageKey } from '#ui/locales/i18n.ts';
import type { Status } from '#ui/widgets/indicators/OperationStatus.vue';
import type { NumberedSlot } from '#ui/core/store/slot-names.ts';
import { log } from '#ui/core/logger.ts';
import { rendererIpc } from '#ui/core/messages/renderer-ipc.ts';
import { bridge } from '#ui/core/platform.ts';
import { store } from '#ui/core/store/store.ts';

/** What the player reads for each error code of the main side. */
const importErrors: Readonly<Record<string, MessageKey>> = {
  ProductTypeMismatch: 'ImportProfileErrorProductType',
  SchemaVersionInvalid: 'ImportProfileErrorVersion',
  ClipboardEmpty: 'ImportProfileErrorFormat',
  ClipboardPrefixInvalid: 'ImportProfileErrorFormat',
  ClipboardCipherEmpty: 'ImportProfileErrorFormat',
  DecodeFailed: 'ImportProfileErrorFormat',
  DiffMissing: 'ImportProfileErrorContent',
  DiffTypeInvalid: 'ImportProfileErrorContent',
  DiffUnknownField: 'ImportProfileErrorContent',
  DiffTypeMismatch: 'ImportProfileErrorContent',
};

type ClipboardRequest = DeviceRequestType & `req${string}ProfileClipboard`;

/**
 * Copies a slot's profile to the clipboard as text, and replaces it by one from the clipboard. The main side does both,
 * and sends the results as notices.
 */
export function useProfileClipboard(slot: Ref<NumberedSlot>) {
  const exportState = ref<Status>('normal');
  const importState = ref<Status>('normal');
  const errorCode = ref('');

  function sendRequest(request: ClipboardRequest, state: Ref<Status>): void {
    const deviceId = store.getters.getCurrentDevice?.deviceId;
    state.value = deviceId ? 'processing' : 'error';
    if (deviceId) rendererIpc.sendCommonReq(request, deviceId, { profileIndex: slot.value });
  }

  function listenForResult(kind: 'Export' | 'Import', state: Ref<Status>): void {
    const stopListening = bridge.on(`ProfileClipboard${kind}Result`, ({ deviceId, payload }) => {
      if (deviceId !== store.getters.getCurrentDevice?.deviceId) return;
      log.info(`ProfileClipboard${kind}Result`, payload);
      if (kind === 'Import') errorCode.value = payload.errorCode;
      state.value = payload.success ? 'success' : 'error';
    });
    onScopeDispose(stopListening);
  }
  listenForResult('Export', exportState);
  listenForResult('Import', importState);

  return {
    exportState,
    importState,
    importError: computed(() => t(importErrors[errorCode.value] ?? 'ImportProfileError')),
    exportProfile(): void {
      if (exportState.value !== 'processing') sendRequest('reqExportProfileClipboard', exportState);
    },
    importProfile(): void {
      errorCode.value = '';
      sendRequest('reqImportProfileClipboard', importState);
    },
  };
}
