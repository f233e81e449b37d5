import { reactive, watch } from 'vue';
import { topmostDialog } from '#ui/core/layers/open-dialogs.ts';
import { onBus } from '#ui/core/messages/buses.ts';
import { store } from '#ui/core/store/store.ts';

export interface KeyTrace {
  isLit: boolean;
  /** How often it has been pressed since the page was opened. */
  presses: number;
}

/** How far a trigger is pulled says more than that it is. */
const triggers = new Set(['LT', 'RT']);
/** Other names for what is pressed, and the ways of the sticks. */
const doubles = /^(Select|Cancel|Real|LS_|RS_|DPad_\w+_|Directional)/;

/** Takes the controller's keys away from the page. The one that was pressed last comes last. */
export function usePressedKeys() {
  const held = reactive(new Set<string>());
  const traces = reactive(new Map<string, KeyTrace>());
  /** Pressed since the last frame. */
  const unseen = new Set<string>();

  function dim(key: string): void {
    const trace = traces.get(key);
    if (trace && !held.has(key) && !unseen.has(key)) trace.isLit = false;
  }

  /** However short it is, a press shows for a frame, and each one counts. */
  function press(key: string): void {
    held.add(key);
    if (doubles.test(key)) return;
    const presses = (traces.get(key)?.presses ?? 0) + 1;
    traces.delete(key);
    traces.set(key, { isLit: true, presses });
    unseen.add(key);
    requestAnimationFrame(() =>
      requestAnimationFrame(() => {
        unseen.delete(key);
        dim(key);
      }),
    );
  }

  function release(key: string): void {
    held.delete(key);
    dim(key);
  }

  onBus('onGamepadKeyPressDown', ({ key, deviceId }) => {
    // The keyboard still drives the page.
    if (!deviceId || topmostDialog()) return true;
    if (!triggers.has(key)) press(key);
    const device = store.getters.getCurrentDevice;
    return !!device && device.uniqueId !== deviceId;
  });
  onBus('onGamepadKeyPressUp', ({ key, deviceId }) => {
    if (!deviceId) return true;
    release(key);
    return !!topmostDialog();
  });
  onBus('onGamepadNavigation', () => !!topmostDialog());

  // Without the focus, nobody tells of their release.
  watch(
    () => store.getters.isFocused,
    (isFocused) => isFocused || [...held].forEach(release),
  );

  return { held, traces };
}
