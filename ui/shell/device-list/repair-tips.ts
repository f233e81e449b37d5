import { ref, type Ref } from 'vue';
import { onNotice } from '#ui/core/messages/renderer-ipc.ts';
import { store } from '#ui/core/store/store.ts';

/** Whether to show how an H5 SE can be updated: the program can flash this controller, but not configure it. */
export function useRepairTips(): Ref<boolean> {
  const isShown = ref(false);
  /** After an update, the controller connects once more, but the player needs no tips any longer. */
  let skipsNextConnection = false;

  onNotice('H5seStateNotice', (isConnected) => {
    // An H5 SE has no pages, so the player can't have started its update in a dialog.
    store.dispatch('setIsManualUpdating', false);
    isShown.value = isConnected && !skipsNextConnection;
    if (isConnected) skipsNextConnection = false;
  });
  onNotice('UpgradeStartedNotice', () => (isShown.value = false));
  onNotice('UpgradeFinishedNotice', () => {
    isShown.value = false;
    skipsNextConnection = true;
  });
  return isShown;
}
