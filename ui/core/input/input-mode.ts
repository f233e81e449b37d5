import { readonly, shallowRef } from 'vue';

/**
 * Mouse moves so soon after controller input, in ms, are ignored: a hand that puts down the controller can cause them.
 */
const MOUSE_PAUSE = 400;

const mode = shallowRef<'gamepad' | 'mouse'>();
let lastGamepadInput = -Infinity;

/** What the player uses at the moment. The keyboard counts as a gamepad, since it moves the focus, too. */
export const inputMode = readonly(mode);

export function markGamepadInput(): void {
  lastGamepadInput = performance.now();
  mode.value = 'gamepad';
}

export function markMouseInput({ type }: Event): void {
  if (type === 'mousedown' || performance.now() - lastGamepadInput >= MOUSE_PAUSE) mode.value = 'mouse';
}
