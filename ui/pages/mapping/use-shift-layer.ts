import { watch } from 'vue';
import { useRouter } from 'vue-router';
import { rendererIpc } from '#ui/core/messages/renderer-ipc.ts';
import { currentProfileAddress } from '#ui/core/store/edits.ts';
import { store } from '#ui/core/store/store.ts';

/** The slot in which the player last opened the Shift layer. The overview opens this slot again. */
let previousSlot: ReturnType<typeof currentProfileAddress>;

/** The overview can't show the Shift layer. When the player returns to the overview, the previous slot opens again. */
export function useShiftLayer(): { openShiftLayer: () => void } {
  const router = useRouter();
  const { getters } = store;
  const deviceId = getters.getCurrentDevice?.deviceId ?? '';

  function leaveShiftLayer(): void {
    rendererIpc.sendCommonReq('reqBackToLastProfile', deviceId);
    if (previousSlot?.deviceId !== deviceId) return;
    const profileIndex = previousSlot.slot;
    void store.applyOptimistically('setDeviceProfileIndex', { deviceId, profileIndex });
  }

  // The open slot is watched, as the controller may open the Shift layer only after the player has returned. The
  // controller is asked only once to leave the layer, as it may refuse.
  let mayLeaveLayer = true;
  watch(
    () => getters.getCurrentProfileIndex,
    (slot) => {
      if (slot !== 'Shift' || !mayLeaveLayer) return;
      mayLeaveLayer = false;
      leaveShiftLayer();
    },
    { immediate: true },
  );

  return {
    openShiftLayer() {
      mayLeaveLayer = false;
      previousSlot = currentProfileAddress();
      rendererIpc.openSlot({ deviceId, profileIndex: 'Shift' });
      void router.push('profileInfo/mapping');
    },
  };
}
