import { readonly, shallowRef } from 'vue';

/** How long mouse moves are ignored after controller input, in ms: putting the controller down can cause them. */
const MOUSE_PAUSE = 400;

const mode = shallowRef<'gamepad' | 'mouse'>();
let lastGamepadInput = -Infinity;

/** What the player has used last. The keyboard counts as a gamepad, since it also moves the focus. */
export const inputMode = readonly(mode);

export function markGamepadInput(): void {
  lastGamepadInput = performance.now();
  mode.value = 'gamepad';
}

export function markMouseInput({ type }: Event): void {
  const isDeliberate = type === 'mousedown' || performance.now() - lastGamepadInput >= MOUSE_PAUSE;
  if (isDeliberate) mode.value = 'mouse';
}
