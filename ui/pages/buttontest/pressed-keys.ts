import { reactive, watch } from 'vue';
import { heldKeys as readHeldKeys } from '#ui/core/input/dispatcher.ts';
import { topmostDialog } from '#ui/core/layers/open-dialogs.ts';
import { onBus } from '#ui/core/messages/buses.ts';
import { isPageVisible } from '#ui/core/messages/page-visibility.ts';
import { store } from '#ui/core/store/store.ts';

export interface TestedKey {
  isLit: boolean;
  presses: number;
}

/** The page doesn't light up keys with these names. */
const hiddenKeys: readonly RegExp[] = [
  // The page shows how far triggers and sticks are moved instead.
  /^[LR]T$/,
  /^[LR]S_/,
  // Events with these names repeat the press of another key.
  /^(Select|Cancel|Real)/,
  // Besides its keys, the D-pad reports diagonals, such as "DPad_Up_Right", and its direction as a digit.
  /^DPad_\w+_/,
  /^Directional/,
];
const isShownKey = (key: string): boolean => !hiddenKeys.some((names) => names.test(key));

function afterVisibleFrame(action: () => void): void {
  // The first callback runs just before the page's changes are painted, and the second one just before the next frame.
  requestAnimationFrame(() => requestAnimationFrame(action));
}

/** For the button test: follows the keys of the tested controller, and keeps them from operating the page. */
export function usePressedKeys() {
  /**
   * The held keys, which can trigger actions, such as leaving the page. So keys that were held before the page opened
   * don't count.
   */
  const heldKeys = reactive(new Set<string>());
  /** All keys that were pressed since the page opened, in the order of their last press. */
  const testedKeys = reactive(new Map<string, TestedKey>());
  /** All keys that are down, even those that are stuck, or that were held before the page opened. */
  const keysDown = new Set<string>();
  /** Keys whose last press has not been visible for a frame yet. */
  const keysNotYetShown = new Set<string>();

  function dimIfReleased(key: string): void {
    const testedKey = testedKeys.get(key);
    const staysLit = keysDown.has(key) || keysNotYetShown.has(key);
    if (testedKey && !staysLit) testedKey.isLit = false;
  }

  /** Lights up the key until its release, but for at least one frame. */
  function showPress(key: string): void {
    if (!isShownKey(key)) return;
    keysDown.add(key);
    keysNotYetShown.add(key);
    const presses = (testedKeys.get(key)?.presses ?? 0) + 1;
    // The key is deleted first, so that it moves to the end.
    testedKeys.delete(key);
    testedKeys.set(key, { isLit: true, presses });
    afterVisibleFrame(() => {
      const isLatestPress = testedKeys.get(key)?.presses === presses;
      if (!isLatestPress) return;
      keysNotYetShown.delete(key);
      dimIfReleased(key);
    });
  }

  function release(key: string): void {
    heldKeys.delete(key);
    keysDown.delete(key);
    dimIfReleased(key);
  }

  /** True for any controller but the tested one. Its keys are shown, too, but also operate the page. */
  function isOtherController(deviceId: string): boolean {
    const testedId = store.getters.getCurrentDevice?.uniqueId ?? deviceId;
    return deviceId !== testedId;
  }

  // Returning false keeps a key from operating the page. The keyboard has no `deviceId`, and isn't tested.
  onBus('onGamepadKeyPressDown', ({ key, deviceId }) => {
    if (!deviceId || topmostDialog()) return true;
    heldKeys.add(key);
    showPress(key);
    return isOtherController(deviceId);
  });
  onBus('onGamepadKeyPressUp', ({ key, deviceId }) => {
    if (!deviceId) return true;
    release(key);
    return !!topmostDialog() || isOtherController(deviceId);
  });
  onBus('onGamepadNavigation', () => !!topmostDialog());

  /** Corrects which keys are down. Without input, such as in the background, none of them is. */
  function updateKeysDown(hasInput: boolean): void {
    const newKeysDown = hasInput ? readHeldKeys() : new Set<string>();
    for (const key of [...heldKeys, ...keysDown]) if (!newKeysDown.has(key)) release(key);
    for (const key of newKeysDown) if (!keysDown.has(key)) showPress(key);
  }
  // No events tell which keys change in the background, or when the test switches between printed and mapped keys.
  watch(
    () => [store.getters.isFocused && isPageVisible.value, store.getters.ButtonTestRawKeyMode] as const,
    ([isInForeground]) => updateKeysDown(isInForeground),
    { immediate: true },
  );

  return { heldKeys, testedKeys };
}
