import { watch } from 'vue';
import { useRouter } from 'vue-router';
import { rendererIpc } from '#ui/core/messages/renderer-ipc.ts';
import { openPlace } from '#ui/core/store/edits.ts';
import { store } from '#ui/core/store/store.ts';

/** The profile from which the player last opened the Shift layer, and to which the overview returns. */
let previousProfile: ReturnType<typeof openPlace>;

/**
 * For the overview, which never shows the Shift layer itself. `openShiftLayer` opens the layer on the mapping page.
 * When the player returns to the overview, the controller switches back to the previous profile.
 */
export function useShiftLayer(): { openShiftLayer: () => void } {
  const router = useRouter();
  const { getters } = store;
  const deviceId = getters.getCurrentDevice?.deviceId ?? '';

  // Watches the slot, as the controller may switch to the Shift layer only after the player has returned. The request
  // to switch back is sent only once, as the controller may refuse it.
  let mayRequestReturn = true;
  watch(
    () => getters.getCurrentProfileIndex,
    (slot) => {
      if (slot !== 'Shift' || !mayRequestReturn) return;
      mayRequestReturn = false;
      rendererIpc.sendCommonReq('reqBackToLastProfile', deviceId);
      if (previousProfile?.deviceId === deviceId)
        void store.applyOptimistically('setDeviceProfileIndex', {
          deviceId,
          profileIndex: previousProfile.slot,
        });
    },
    { immediate: true },
  );

  return {
    openShiftLayer() {
      mayRequestReturn = false;
      previousProfile = openPlace();
      rendererIpc.openSlot({ deviceId, profileIndex: 'Shift' });
      void router.push('profileInfo/mapping');
    },
  };
}
