import type { StickPosition } from '#common/records/gamepad.ts';
import { store } from '../store/store.ts';
import { scrollOn } from './scroll-areas.ts';

/** With the stick fully tilted, in px per ms. */
const SPEED = 1.2;

let stick: StickPosition = { x: 0, y: 0 };
/** The id of the requested frame; 0 while nothing scrolls. */
let frame = 0;
let lastTime = 0;

/** Scrolls by the distance for one frame, and requests the next frame while the stick is tilted. */
function scroll(time: number): void {
  const distance = (time - lastTime) * SPEED;
  lastTime = time;
  const { x, y } = stick;
  if (x) scrollOn(x < 0 ? 'left' : 'right', Math.abs(x) * distance, 'instant');
  if (y) scrollOn(y < 0 ? 'up' : 'down', Math.abs(y) * distance, 'instant');
  const goesOn = (x || y) && store.getters.isFocused;
  frame = goesOn ? requestAnimationFrame(scroll) : 0;
}

/** Scrolls the areas around the focused element for as long as the stick is tilted more than halfway. */
export function scrollByStick({ x, y }: StickPosition): void {
  const withoutSmallTilt = (value: number): number => (Math.abs(value) > 0.5 ? value : 0);
  stick = { x: withoutSmallTilt(x), y: withoutSmallTilt(y) };
  // While the window is in the background, the stick belongs to the game in front of it.
  const mayScroll = (stick.x || stick.y) && store.getters.isFocused;
  if (frame || !mayScroll) return;
  lastTime = performance.now();
  frame = requestAnimationFrame(scroll);
}
