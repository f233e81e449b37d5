import { computed, onScopeDispose, shallowRef, watch, type ShallowRef } from 'vue';
import { onBus } from '#ui/core/messages/buses.ts';
import { rendererIpc } from '#ui/core/messages/renderer-ipc.ts';
import { store } from '#ui/core/store/store.ts';
import { rafUpdater } from '#ui/core/utils/frame-updater.ts';
import { vibrationSender, NO_VIBRATION, type Strengths } from './vibration-sender.ts';

/** How long the motors vibrate after each request, in ms. */
const VIBRATION_TIME = 100;

/** The farther a trigger is pulled, the stronger the motor on its side vibrates. Returns the strengths to show. */
export function useTryOut(sendInterval: number): Readonly<ShallowRef<Strengths>> {
  const deviceId = store.getters.getCurrentDevice?.deviceId;
  /** How far the triggers are pulled, from 0 to 255. The strengths have the same range. */
  const triggerTravel = shallowRef(NO_VIBRATION);
  const shownStrengths = shallowRef(NO_VIBRATION);
  const wantedStrengths = computed(() => {
    const isTryingOut = store.getters.getTryGripMotor && store.getters.isFocused;
    return isTryingOut ? triggerTravel.value : NO_VIBRATION;
  });

  const setStrengths = vibrationSender(sendInterval, (strengths) => {
    if (deviceId) rendererIpc.send('VibrationRequest', { deviceId, ...strengths, duration: VIBRATION_TIME });
  });
  // Triggers can move several times a frame, but the view needs only one update.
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
