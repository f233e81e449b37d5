import { onScopeDispose, ref, watch, type Ref } from 'vue';
import { buttonHints, type ButtonHint } from '#ui/core/input/button-hints.ts';
import { Bus } from '#ui/core/messages/buses.ts';
import { commitField } from '#ui/core/utils/fields.ts';
import { store } from '#ui/core/store/store.ts';

/**
 * For the bottom bar: runs the action of a button hint when the player presses that button on the controller, or has
 * held it for the hint's time. Returns the button that is being held for its action.
 */
export function useHintKeys(): { heldKey: Ref<string | undefined> } {
  const heldKey = ref<ButtonHint['key']>();
  let holdTimer: ReturnType<typeof setTimeout> | undefined;

  function cancelHold(): void {
    clearTimeout(holdTimer);
    heldKey.value = undefined;
  }

  function press({ key, hold, action }: ButtonHint): void {
    cancelHold();
    // Saves what is being typed, such as the time of a macro step. If the action deletes that step, the field shows the
    // next one, which would get that time.
    commitField();
    if (!hold) return action();
    heldKey.value = key;
    holdTimer = setTimeout(() => {
      cancelHold();
      action();
    }, hold);
  }

  // Not with `onBus`: that ignores presses while a dialog is open, but the hints can belong to the dialog.
  const stopListening = [
    Bus.on('onGamepadKeyPressDown', ({ key }) => {
      const hint = buttonHints.value.find((candidate) => candidate.key === key);
      if (hint) press(hint);
      return !hint;
    }),
    Bus.on('onGamepadKeyPressUp', ({ key }) => void (key === heldKey.value && cancelHold())),
  ];
  onScopeDispose(() => stopListening.forEach((stop) => stop()));

  // If the window loses the focus while a button is held, the page never gets the release of that button.
  const canContinue = (): boolean =>
    store.getters.isFocused && buttonHints.value.some(({ key }) => key === heldKey.value);
  watch(canContinue, (isAllowed) => isAllowed || cancelHold());
  return { heldKey };
}
