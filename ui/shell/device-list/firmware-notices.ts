import { ref, type Ref } from 'vue';
import { onNotice } from '#ui/core/messages/renderer-ipc.ts';
import { store } from '#ui/core/store/store.ts';

/** Whether to tell how a controller that can only be updated gets into its update mode. */
export function repairTips(): Ref<boolean> {
  const isShown = ref(false);
  /** The one that comes back after its update needs no advice. */
  let ignoresNext = false;

  onNotice('H5seStateNotice', (isPresent) => {
    store.dispatch('setIsManualUpdating', false);
    if (isPresent && ignoresNext) ignoresNext = false;
    else isShown.value = isPresent;
  });
  onNotice('UpgradeStartedNotice', () => (isShown.value = false));
  onNotice('UpgradeFinishedNotice', () => {
    isShown.value = false;
    ignoresNext = true;
  });
  return isShown;
}
