import { computed, onScopeDispose, shallowRef, watch, type ShallowRef } from 'vue';
import { onBus } from '#ui/core/messages/buses.ts';
import { rendererIpc } from '#ui/core/messages/renderer-ipc.ts';
import { store } from '#ui/core/store/store.ts';
import { rafUpdater } from '#ui/core/utils/frame-updater.ts';
import { followStrengths, REST, type Strengths } from './try-out.ts';

/** The motors go on for so long when they hear nothing more. In milliseconds. */
const PULSE = 100;

/** While the player tries the motors out, they follow the triggers. Gives how strong they are, for drawing. */
export function useTryOut(pace: number): Readonly<ShallowRef<Strengths>> {
  const deviceId = store.getters.getCurrentDevice?.deviceId;
  const pulled = shallowRef(REST);
  const shown = shallowRef(REST);
  const wished = computed(() =>
    store.getters.getTryGripMotor && store.getters.isFocused ? pulled.value : REST,
  );

  const follow = followStrengths(pace, (strengths) => {
    if (deviceId) rendererIpc.send('VibrationRequest', { deviceId, ...strengths, duration: PULSE });
  });
  const { schedule, cancel } = rafUpdater((strengths: Strengths) => void (shown.value = strengths));

  onBus('onTriggerChange', ({ LeftTrigger, RightTrigger }) => {
    pulled.value = { left: LeftTrigger, right: RightTrigger };
  });
  watch(
    wished,
    (strengths) => {
      follow(strengths);
      schedule(strengths);
    },
    { flush: 'sync' },
  );
  onScopeDispose(() => {
    follow(REST);
    cancel();
  });
  return shown;
}
