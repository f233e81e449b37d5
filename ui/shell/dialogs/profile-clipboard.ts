import { computed, onScopeDispose, ref, type Ref } from 'vue';
import type { DeviceRequestType } from '#common/messages.ts';
import { t, type MessageKey } from '#ui/locales/i18n.ts';
import type { Status } from '#ui/widgets/indicators/OperationStatus.vue';
import type { NumberedSlot } from '#ui/core/store/slot-names.ts';
import { log } from '#ui/core/logger.ts';
import { rendererIpc } from '#ui/core/messages/renderer-ipc.ts';
import { bridge } from '#ui/core/platform.ts';
import { store } from '#ui/core/store/store.ts';

/** Why a profile can't be pasted, by the main side's error code. */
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

/** Copies a slot's profile, and pastes one into the slot. The main side does both, and sends the results as notices. */
export function useProfileClipboard(slot: Ref<NumberedSlot>) {
  const exportStatus = ref<Status>('normal');
  const importStatus = ref<Status>('normal');
  const importErrorCode = ref('');

  /** Sends a request, and shows that it is being processed. `followResults` then sets the final status. */
  function sendRequest(request: ClipboardRequest, status: Ref<Status>): void {
    const deviceId = store.getters.getCurrentDevice?.deviceId;
    if (!deviceId) {
      status.value = 'error';
      return;
    }
    status.value = 'processing';
    rendererIpc.sendCommonReq(request, deviceId, { profileIndex: slot.value });
  }

  function followResults(kind: 'Export' | 'Import', status: Ref<Status>): void {
    const stopListening = bridge.on(`ProfileClipboard${kind}Result`, ({ deviceId, payload }) => {
      const isOfCurrentDevice = deviceId === store.getters.getCurrentDevice?.deviceId;
      if (!isOfCurrentDevice) return;
      log.info(`ProfileClipboard${kind}Result`, payload);
      if (kind === 'Import') importErrorCode.value = payload.errorCode;
      status.value = payload.success ? 'success' : 'error';
    });
    onScopeDispose(stopListening);
  }
  followResults('Export', exportStatus);
  followResults('Import', importStatus);

  return {
    exportStatus,
    importStatus,
    importError: computed(() => t(importErrors[importErrorCode.value] ?? 'ImportProfileError')),
    exportProfile(): void {
      if (exportStatus.value !== 'processing') sendRequest('reqExportProfileClipboard', exportStatus);
    },
    importProfile(): void {
      importErrorCode.value = '';
      sendRequest('reqImportProfileClipboard', importStatus);
    },
  };
}
