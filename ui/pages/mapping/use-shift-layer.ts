import { watch } from 'vue';
import { useRouter } from 'vue-router';
import { rendererIpc } from '#ui/core/messages/renderer-ipc.ts';
import { currentProfileAddress } from '#ui/core/store/edits.ts';
import { store } from '#ui/core/store/store.ts';

/** The profile from which the player last opened the Shift layer, and to which the overview returns. */
let previousProfile: ReturnType<typeof currentProfileAddress>;

/**
 * For the overview, which never shows the Shift layer itself. `openShiftLayer` opens the layer on the mapping page.
 * When the player returns to the overview, the controller switches back to the previous profile.
 */
export function useShiftLayer(): { openShiftLayer: () => void } {
  const router = useRouter();
  const { getters } = store;
  const deviceId = getters.getCurrentDevice?.deviceId ?? '';

  /** Asks the controller to switch back, and already shows the previous profile. */
  function leaveShiftLayer(): void {
    rendererIpc.sendCommonReq('reqBackToLastProfile', deviceId);
    if (previousProfile?.deviceId !== deviceId) return;
    const profileIndex = previousProfile.slot;
    void store.applyOptimistically('setDeviceProfileIndex', { deviceId, profileIndex });
  }

  // Watches the slot, as the controller may switch to the Shift layer only after the player has returned. The request
  // to switch back is sent only once, as the controller may refuse it.
  let mayRequestReturn = true;
  watch(
    () => getters.getCurrentProfileIndex,
    (slot) => {
      if (slot !== 'Shift' || !mayRequestReturn) return;
      mayRequestReturn = false;
      leaveShiftLayer();
    },
    { immediate: true },
  );

  return {
    openShiftLayer() {
      mayRequestReturn = false;
      previousProfile = currentProfileAddress();
      rendererIpc.openSlot({ deviceId, profileIndex: 'Shift' });
      void router.push('profileInfo/mapping');
    },
  };
}
