import { ref } from 'vue';
import { onBus } from '#ui/core/messages/buses.ts';
import { onSubjectSwitch } from '#ui/core/store/subject.ts';
import type { Handle } from './slider-values.ts';

/** How many steps a key of the keyboard moves a handle. Infinity moves the handle as far as it can go. */
const keySteps: Readonly<Record<string, number>> = {
  Home: -Infinity,
  End: Infinity,
  PageUp: 10,
  PageDown: -10,
};

interface SteppedSlider {
  hasTwoHandles: () => boolean;
  /** How many steps a handle moves when the player presses up or down. Left and right move the handle by one step. */
  leap: () => number;
  moveHandle: (handle: Handle, steps: number) => void;
}

/**
 * Lets the player move a slider's handles by controller or keyboard. The key "Select" chooses one of two handles, and
 * then starts editing its value. The key "Cancel" goes back.
 */
export function useHandleChoice({ hasTwoHandles, leap, moveHandle }: SteppedSlider) {
  const isFocused = ref(false);
  /** The handle that the player has chosen. Without one, the controller moves the focus away from the slider. */
  const chosenHandle = ref<Handle>();
  /** Whether the controller moves the chosen handle. */
  const isEditing = ref(false);

  /**
   * Called for the key "Select". If there are two handles, first chooses one. Then starts or stops editing its value.
   */
  function select(): void {
    if (isEditing.value) return goBack();
    const mustChooseFirst = hasTwoHandles() && !chosenHandle.value;
    if (mustChooseFirst) {
      chosenHandle.value = 'begin';
      return;
    }
    // A slider for one value only has the handle `end`.
    chosenHandle.value ??= 'end';
    isEditing.value = true;
  }

  /** Stops editing, or gives up the chosen handle. With two handles, the handle stays chosen after an edit. */
  function goBack(): void {
    if (isEditing.value && hasTwoHandles()) isEditing.value = false;
    else clearChoice();
  }

  function clearChoice(): void {
    chosenHandle.value = undefined;
    isEditing.value = false;
  }
  onSubjectSwitch(clearChoice);

  // Both listeners return false to keep a key from other views.
  onBus('onGamepadKeyPressDown', ({ key }) => {
    if (key === 'Select' && isFocused.value) select();
    else if (key === 'Cancel' && chosenHandle.value) goBack();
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
    /** The listeners for the element that gets the focus, for `v-bind`. */
    events: {
      onFocus: () => void (isFocused.value = true),
      onBlur,
      onKeydown,
      onPointerdownCapture: clearChoice,
    },
  };
}
