import type { StickPosition } from '#common/records/gamepad.ts';
import { store } from '../store/store.ts';
import { scrollOn } from './scroll-areas.ts';

/** With the stick at its rim, in px a millisecond. */
const SPEED = 1.2;

let stick: StickPosition = { x: 0, y: 0 };
let frame = 0;
let lastTime = 0;

function scroll(time: number): void {
  const distance = (time - lastTime) * SPEED;
  lastTime = time;
  const { x, y } = stick;
  if (x) scrollOn(x < 0 ? 'left' : 'right', Math.abs(x) * distance, 'instant');
  if (y) scrollOn(y < 0 ? 'up' : 'down', Math.abs(y) * distance, 'instant');
  frame = (x || y) && store.getters.isFocused ? requestAnimationFrame(scroll) : 0;
}

/** Scrolls around the focused element for as long as the stick is more than half way out. */
export function scrollByStick({ x, y }: StickPosition): void {
  const reach = (value: number): number => (Math.abs(value) > 0.5 ? value : 0);
  stick = { x: reach(x), y: reach(y) };
  // Behind a game it is the game's.
  if (frame || !(stick.x || stick.y) || !store.getters.isFocused) return;
  lastTime = performance.now();
  frame = requestAnimationFrame(scroll);
}
