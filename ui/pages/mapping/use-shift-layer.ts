import { watch } from 'vue';
import { useRouter } from 'vue-router';
import { rendererIpc } from '#ui/core/messages/renderer-ipc.ts';
import { openPlace } from '#ui/core/store/edits.ts';
import { store } from '#ui/core/store/store.ts';

/** Where the way there began, and leads back to. */
let home: ReturnType<typeof openPlace>;

/** For the overview, which never shows the Shift layer itself: the way to where its keys are mapped. */
export function useShiftLayer(): { openShiftLayer: () => void } {
  const router = useRouter();
  const { getters } = store;
  const deviceId = getters.getCurrentDevice?.deviceId ?? '';

  // The controller may get there only after the player has come back. One that refuses to leave is not asked for ever.
  let asksBack = true;
  watch(
    () => getters.getCurrentProfileIndex,
    (slot) => {
      if (slot !== 'Shift' || !asksBack) return;
      asksBack = false;
      rendererIpc.sendCommonReq('reqBackToLastProfile', deviceId);
      if (home?.deviceId === deviceId)
        void store.foresee('setDeviceProfileIndex', { deviceId, profileIndex: home.slot });
    },
    { immediate: true },
  );

  return {
    openShiftLayer() {
      asksBack = false;
      home = openPlace();
      rendererIpc.openSlot({ deviceId, profileIndex: 'Shift' });
      void router.push('profileInfo/mapping');
    },
  };
}
