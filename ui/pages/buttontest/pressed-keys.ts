import { reactive, watch } from 'vue';
import { heldKeys } from '#ui/core/input/dispatcher.ts';
import { topmostDialog } from '#ui/core/layers/open-dialogs.ts';
import { onBus } from '#ui/core/messages/buses.ts';
import { isInSight } from '#ui/core/messages/page-sight.ts';
import { store } from '#ui/core/store/store.ts';

export interface KeyTrace {
  isLit: boolean;
  /** How often it has been pressed since the page was opened. */
  presses: number;
}

/** How far a trigger is pulled says more than that it is; the others are names for what is pressed anyway. */
const isShown = (key: string): boolean =>
  !/^([LR]T$|Select|Cancel|Real|LS_|RS_|DPad_\w+_|Directional)/.test(key);

/** Takes the controller's keys away from the page. The one that was pressed last comes last. */
export function usePressedKeys() {
  /** Pressed on this page: what was held before, or hangs, holds for nothing here. */
  const held = reactive(new Set<string>());
  const traces = reactive(new Map<string, KeyTrace>());
  const down = new Set<string>();
  /** Pressed since the last frame. */
  const unseen = new Set<string>();

  function dim(key: string): void {
    const trace = traces.get(key);
    if (trace && !down.has(key) && !unseen.has(key)) trace.isLit = false;
  }

  /** However short it is, a press shows for a frame, and each one counts. */
  function show(key: string): void {
    if (!isShown(key)) return;
    down.add(key);
    const presses = (traces.get(key)?.presses ?? 0) + 1;
    traces.delete(key);
    traces.set(key, { isLit: true, presses });
    unseen.add(key);
    requestAnimationFrame(() =>
      requestAnimationFrame(() => {
        if (traces.get(key)!.presses > presses) return;
        unseen.delete(key);
        dim(key);
      }),
    );
  }

  function release(key: string): void {
    held.delete(key);
    down.delete(key);
    dim(key);
  }

  /** What another controller does is shown, too, but still drives the page. */
  const isOther = (deviceId: string): boolean =>
    (store.getters.getCurrentDevice?.uniqueId ?? deviceId) !== deviceId;

  onBus('onGamepadKeyPressDown', ({ key, deviceId }) => {
    // The keyboard still drives the page.
    if (!deviceId || topmostDialog()) return true;
    held.add(key);
    show(key);
    return isOther(deviceId);
  });
  onBus('onGamepadKeyPressUp', ({ key, deviceId }) => {
    if (!deviceId) return true;
    release(key);
    return !!topmostDialog() || isOther(deviceId);
  });
  onBus('onGamepadNavigation', () => !!topmostDialog());

  // Nobody tells of these changes, nor of any key without the focus.
  watch(
    () => [store.getters.isFocused && isInSight.value, store.getters.ButtonTestRawKeyMode] as const,
    ([isFollowed]) => {
      const now = isFollowed ? heldKeys() : new Set<string>();
      for (const key of [...held, ...down]) if (!now.has(key)) release(key);
      for (const key of now) if (!down.has(key)) show(key);
    },
    { immediate: true },
  );

  return { held, traces };
}
