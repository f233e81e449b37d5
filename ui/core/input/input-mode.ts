import { readonly, shallowRef } from 'vue';

/** A hand that puts the controller down may touch the mouse. */
const MOUSE_PAUSE = 400;

const mode = shallowRef<'gamepad' | 'mouse'>();
let lastGamepadInput = -Infinity;

/** What the user works with. The keyboard counts as a controller, since it moves the focus too. */
export const inputMode = readonly(mode);

export function markGamepadInput(): void {
  lastGamepadInput = performance.now();
  mode.value = 'gamepad';
}

export function markMouseInput({ type }: Event): void {
  if (type === 'mousedown' || performance.now() - lastGamepadInput >= MOUSE_PAUSE) mode.value = 'mouse';
}
