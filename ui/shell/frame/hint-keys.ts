import { onScopeDispose, ref, watch, type Ref } from 'vue';
import { buttonHints, type ButtonHint } from '#ui/core/input/button-hints.ts';
import { Bus } from '#ui/core/messages/buses.ts';
import { leaveField } from '#ui/core/utils/fields.ts';
import { store } from '#ui/core/store/store.ts';

/**
 * For the bottom bar: a press, or a long enough hold, of a button does what its hint says. Gives the button that is
 * being held.
 */
export function hintKeys(): { held: Ref<string | undefined> } {
  const held = ref<ButtonHint['key']>();
  let timer: ReturnType<typeof setTimeout> | undefined;

  function letGo(): void {
    clearTimeout(timer);
    held.value = undefined;
  }

  function press({ key, hold, action }: ButtonHint): void {
    letGo();
    // The time that is being typed for a step must not become that of the next, once this one is deleted.
    leaveField();
    if (!hold) return action();
    held.value = key;
    timer = setTimeout(() => {
      letGo();
      action();
    }, hold);
  }

  // Not as a view of the page: the hints can be those of an open dialog.
  const stop = [
    Bus.on('onGamepadKeyPressDown', ({ key }) => {
      const hint = buttonHints.value.find((one) => one.key === key);
      if (hint) press(hint);
      return !hint;
    }),
    Bus.on('onGamepadKeyPressUp', ({ key }) => void (key === held.value && letGo())),
  ];
  onScopeDispose(() => stop.forEach((end) => end()));

  // The release of a key that is held while the window loses the focus never arrives.
  const isWanted = (): boolean =>
    store.getters.isFocused && buttonHints.value.some(({ key }) => key === held.value);
  watch(isWanted, (wanted) => wanted || letGo());
  return { held };
}
