import { onScopeDispose, ref, watch, type Ref } from 'vue';
import { buttonHints, type ButtonHint } from '#ui/core/input/button-hints.ts';
import { Bus } from '#ui/core/messages/buses.ts';
import { commitFormField } from '#ui/core/utils/fields.ts';
import { store } from '#ui/core/store/store.ts';

/** Runs the action of a hint when the player presses its button, or has held it as long as the hint says. */
export function useHintKeys(): { heldKey: Ref<string | undefined> } {
  const heldKey = ref<ButtonHint['key']>();
  let holdTimer: ReturnType<typeof setTimeout> | undefined;

  function cancelHold(): void {
    clearTimeout(holdTimer);
    heldKey.value = undefined;
  }

  function handlePress({ key, hold, action }: ButtonHint): void {
    cancelHold();
    // Saves what the player is typing, such as the duration of a macro step. If the action deletes that step, the next
    // one would otherwise get the typed duration.
    commitFormField();
    if (!hold) return action();
    heldKey.value = key;
    holdTimer = setTimeout(() => {
      cancelHold();
      action();
    }, hold);
  }

  // `onBus` would ignore presses while a dialog covers the bar, but the hints can belong to that dialog.
  const stopFollowingPresses = Bus.on('onGamepadKeyPressDown', ({ key }) => {
    const hint = buttonHints.value.find((candidate) => candidate.key === key);
    if (hint) handlePress(hint);
    return !hint; // No other view gets the press of a button that has a hint.
  });
  const stopFollowingReleases = Bus.on('onGamepadKeyPressUp', ({ key }) => {
    if (key === heldKey.value) cancelHold();
  });
  onScopeDispose(stopFollowingPresses);
  onScopeDispose(stopFollowingReleases);

  // A hint can disappear while its button is held. And without the window's focus, the page never gets the release.
  const canStillRun = (): boolean =>
    store.getters.isFocused && buttonHints.value.some(({ key }) => key === heldKey.value);
  watch(canStillRun, (canRun) => {
    if (!canRun) cancelHold();
  });
  return { heldKey };
}
