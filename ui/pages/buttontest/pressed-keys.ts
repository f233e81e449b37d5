import { reactive, watch } from 'vue';
import { heldKeys } from '#ui/core/input/dispatcher.ts';
import { topmostDialog } from '#ui/core/layers/open-dialogs.ts';
import { onBus } from '#ui/core/messages/buses.ts';
import { isPageVisible } from '#ui/core/messages/page-visibility.ts';
import { store } from '#ui/core/store/store.ts';

/** What the page shows of a key that has been pressed. */
export interface KeyTrace {
  isLit: boolean;
  /** How often the key has been pressed since the page was opened. */
  presses: number;
}

/**
 * False for triggers and for the directions of sticks, as the page shows how far these are moved, and for events that
 * only repeat a key press under another name.
 */
const isShown = (key: string): boolean =>
  !/^([LR]T$|Select|Cancel|Real|LS_|RS_|DPad_\w+_|Directional)/.test(key);

/** Follows the keys of the tested controller, and keeps them from operating the page. */
export function usePressedKeys() {
  /**
   * Keys that were pressed on this page and are still held. Keys that were already held when it opened, or that are
   * stuck, are not among them, so that they trigger nothing here.
   */
  const held = reactive(new Set<string>());
  /** In the order of their last press: the newest comes last. */
  const traces = reactive(new Map<string, KeyTrace>());
  /** All shown keys that are pressed now. */
  const pressed = new Set<string>();
  /** Keys whose last press has not been visible for a frame yet. */
  const unpainted = new Set<string>();

  function dimIfReleased(key: string): void {
    const trace = traces.get(key);
    if (trace && !pressed.has(key) && !unpainted.has(key)) trace.isLit = false;
  }

  /** Counts a press, and lights up its key for at least one frame, even if the press is shorter. */
  function showPress(key: string): void {
    if (!isShown(key)) return;
    pressed.add(key);
    const presses = (traces.get(key)?.presses ?? 0) + 1;
    traces.delete(key);
    traces.set(key, { isLit: true, presses });
    unpainted.add(key);
    requestAnimationFrame(() =>
      requestAnimationFrame(() => {
        const wasPressedAgain = traces.get(key)!.presses > presses;
        if (wasPressedAgain) return;
        unpainted.delete(key);
        dimIfReleased(key);
      }),
    );
  }

  function release(key: string): void {
    held.delete(key);
    pressed.delete(key);
    dimIfReleased(key);
  }

  /** The keys of other controllers are shown, too, but still operate the page. */
  const isOtherController = (deviceId: string): boolean =>
    (store.getters.getCurrentDevice?.uniqueId ?? deviceId) !== deviceId;

  // Listeners that return false keep the key from the page. The keyboard, which has no `deviceId`, still operates it.
  onBus('onGamepadKeyPressDown', ({ key, deviceId }) => {
    if (!deviceId || topmostDialog()) return true;
    held.add(key);
    showPress(key);
    return isOtherController(deviceId);
  });
  onBus('onGamepadKeyPressUp', ({ key, deviceId }) => {
    if (!deviceId) return true;
    release(key);
    return !!topmostDialog() || isOtherController(deviceId);
  });
  onBus('onGamepadNavigation', () => !!topmostDialog());

  // There are no key events while the window is in the background, nor when the test switches between printed and
  // mapped keys. So the keys that are held are read anew after each of these changes.
  watch(
    () => [store.getters.isFocused && isPageVisible.value, store.getters.ButtonTestRawKeyMode] as const,
    ([isFollowed]) => {
      const nowHeld = isFollowed ? heldKeys() : new Set<string>();
      for (const key of [...held, ...pressed]) if (!nowHeld.has(key)) release(key);
      for (const key of nowHeld) if (!pressed.has(key)) showPress(key);
    },
    { immediate: true },
  );

  return { held, traces };
}
