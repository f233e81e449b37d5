import { ref } from 'vue';
import { onBus } from '#ui/core/messages/buses.ts';
import { onOtherSubject } from '#ui/core/store/subject.ts';
import type { Handle } from './slider-values.ts';

const keySteps: Readonly<Record<string, number>> = {
  Home: -Infinity,
  End: Infinity,
  PageUp: 10,
  PageDown: -10,
};

/**
 * How controller and keyboard get into a slider: select chooses a handle, and once more lets it follow the
 * directions; cancel is the way back. Where there is only one handle, both is one step.
 */
export function useHandleChoice(
  hasTwo: () => boolean,
  leap: () => number,
  step: (handle: Handle, steps: number) => void,
) {
  const isFocused = ref(false);
  const chosen = ref<Handle>();
  const isEditing = ref(false);

  function enter(): void {
    if (isEditing.value) goBack();
    else if (hasTwo() && !chosen.value) chosen.value = 'begin';
    else {
      chosen.value ??= 'end';
      isEditing.value = true;
    }
  }

  function goBack(): void {
    if (isEditing.value && hasTwo()) isEditing.value = false;
    else letGo();
  }

  function letGo(): void {
    chosen.value = undefined;
    isEditing.value = false;
  }
  onOtherSubject(letGo);

  onBus('onGamepadKeyPressDown', ({ key }) => {
    if (key === 'Select' && isFocused.value) enter();
    else if (key === 'Cancel' && chosen.value) goBack();
    else return undefined;
    return false;
  });

  onBus('onGamepadNavigation', ({ direction }) => {
    if (!chosen.value) return undefined;
    const steps = { right: 1, left: -1, up: leap(), down: -leap() };
    if (isEditing.value) step(chosen.value, steps[direction]);
    else if (direction === 'left') chosen.value = 'begin';
    else if (direction === 'right') chosen.value = 'end';
    return false;
  });

  function onBlur(): void {
    isFocused.value = false;
    letGo();
  }

  function onKeydown(event: KeyboardEvent): void {
    const steps = keySteps[event.key];
    if (!steps || !isEditing.value || !chosen.value) return;
    step(chosen.value, steps);
    event.preventDefault();
  }

  return {
    isFocused,
    chosen,
    isEditing,
    events: { onFocus: () => void (isFocused.value = true), onBlur, onKeydown, onPointerdownCapture: letGo },
  };
}
