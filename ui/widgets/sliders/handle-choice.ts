import { ref } from 'vue';
import { onBus } from '#ui/core/messages/buses.ts';
import { onSubjectSwitch } from '#ui/core/store/subject.ts';
import type { Handle } from './slider-values.ts';

/** How many steps these keys of the keyboard move a handle. */
const keySteps: Readonly<Record<string, number>> = {
  Home: -Infinity,
  End: Infinity,
  PageUp: 10,
  PageDown: -10,
};

/**
 * Lets controller and keyboard operate a focused slider. The select key chooses a handle, and pressed again, it starts
 * editing: the directions then move the handle. The cancel key undoes these steps one by one. A slider with a single
 * handle starts editing at once.
 */
export function useHandleChoice(
  hasTwoHandles: () => boolean,
  leap: () => number,
  moveHandle: (handle: Handle, steps: number) => void,
) {
  const isFocused = ref(false);
  const chosenHandle = ref<Handle>();
  const isEditing = ref(false);

  function select(): void {
    if (isEditing.value) cancel();
    else if (hasTwoHandles() && !chosenHandle.value) chosenHandle.value = 'begin';
    else {
      chosenHandle.value ??= 'end';
      isEditing.value = true;
    }
  }

  function cancel(): void {
    if (isEditing.value && hasTwoHandles()) isEditing.value = false;
    else clearChoice();
  }

  function clearChoice(): void {
    chosenHandle.value = undefined;
    isEditing.value = false;
  }
  onSubjectSwitch(clearChoice);

  onBus('onGamepadKeyPressDown', ({ key }) => {
    if (key === 'Select' && isFocused.value) select();
    else if (key === 'Cancel' && chosenHandle.value) cancel();
    else return undefined;
    return false;
  });

  onBus('onGamepadNavigation', ({ direction }) => {
    if (!chosenHandle.value) return undefined;
    const steps = { right: 1, left: -1, up: leap(), down: -leap() };
    if (isEditing.value) moveHandle(chosenHandle.value, steps[direction]);
    else if (direction === 'left') chosenHandle.value = 'begin';
    else if (direction === 'right') chosenHandle.value = 'end';
    return false;
  });

  function onBlur(): void {
    isFocused.value = false;
    clearChoice();
  }

  function onKeydown(event: KeyboardEvent): void {
    const steps = keySteps[event.key];
    if (!steps || !isEditing.value || !chosenHandle.value) return;
    moveHandle(chosenHandle.value, steps);
    event.preventDefault();
  }

  return {
    isFocused,
    chosenHandle,
    isEditing,
    /** For the `v-bind` of the element that has the focus. */
    events: {
      onFocus: () => void (isFocused.value = true),
      onBlur,
      onKeydown,
      onPointerdownCapture: clearChoice,
    },
  };
}
