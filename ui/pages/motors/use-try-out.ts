import { computed, onScopeDispose, shallowRef, watch, type ShallowRef } from 'vue';
import { onBus } from '#ui/core/messages/buses.ts';
import { rendererIpc } from '#ui/core/messages/renderer-ipc.ts';
import { store } from '#ui/core/store/store.ts';
import { rafUpdater } from '#ui/core/utils/frame-updater.ts';
import { vibrationSender, NO_VIBRATION, type Strengths } from './vibration-sender.ts';

/** In ms: how long the motors vibrate after each request. */
const VIBRATION_TIME = 100;

/**
 * While the player tries the vibration out, each motor vibrates as strongly as its trigger is pulled. Returns the
 * current strengths, for drawing them.
 */
export function useTryOut(sendInterval: number): Readonly<ShallowRef<Strengths>> {
  const deviceId = store.getters.getCurrentDevice?.deviceId;
  /** How far the triggers are pulled. */
  const triggerTravel = shallowRef(NO_VIBRATION);
  const shownStrengths = shallowRef(NO_VIBRATION);
  const wantedStrengths = computed(() =>
    store.getters.getTryGripMotor && store.getters.isFocused ? triggerTravel.value : NO_VIBRATION,
  );

  const setStrengths = vibrationSender(sendInterval, (strengths) => {
    if (deviceId) rendererIpc.send('VibrationRequest', { deviceId, ...strengths, duration: VIBRATION_TIME });
  });
  const { schedule, cancel } = rafUpdater((strengths: Strengths) => void (shownStrengths.value = strengths));

  onBus('onTriggerChange', ({ LeftTrigger, RightTrigger }) => {
    triggerTravel.value = { left: LeftTrigger, right: RightTrigger };
  });
  watch(
    wantedStrengths,
    (strengths) => {
      setStrengths(strengths);
      schedule(strengths);
    },
    { flush: 'sync' },
  );
  onScopeDispose(() => {
    setStrengths(NO_VIBRATION);
    cancel();
  });
  return shownStrengths;
}
