import { ref, type Ref } from 'vue';
import { onNotice } from '#ui/core/messages/renderer-ipc.ts';
import { store } from '#ui/core/store/store.ts';

/**
 * Whether to show the dialog `RepairTips.vue`: it opens when a controller connects that the program can only update.
 */
export function useRepairTips(): Ref<boolean> {
  const isShown = ref(false);
  /** After its update, the controller connects once more. The player needs no tips then. */
  let ignoresNextConnection = false;

  onNotice('H5seStateNotice', (isConnected) => {
    store.dispatch('setIsManualUpdating', false);
    if (isConnected && ignoresNextConnection) ignoresNextConnection = false;
    else isShown.value = isConnected;
  });
  onNotice('UpgradeStartedNotice', () => (isShown.value = false));
  onNotice('UpgradeFinishedNotice', () => {
    isShown.value = false;
    ignoresNextConnection = true;
  });
  return isShown;
}
