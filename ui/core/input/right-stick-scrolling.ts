import type { StickPosition } from '#common/records/gamepad.ts';
import type { Direction } from '../messages/buses.ts';
import { store } from '../store/store.ts';
import { scrollAreasAround } from './scroll-areas.ts';

/** With the stick at its rim, in px a millisecond. */
const SPEED = 1.2;

let stick: StickPosition = { x: 0, y: 0 };
let frame = 0;
let lastTime = 0;

function scroll(direction: Direction, by: ScrollToOptions): void {
  const focused = document.activeElement;
  const [area] = focused ? scrollAreasAround(focused, direction) : [];
  area?.scrollBy({ ...by, behavior: 'instant' });
}

function scrollOn(time: number): void {
  const distance = (time - lastTime) * SPEED;
  lastTime = time;
  const { x, y } = stick;
  if (x) scroll(x < 0 ? 'left' : 'right', { left: x * distance });
  if (y) scroll(y < 0 ? 'up' : 'down', { top: y * distance });
  frame = (x || y) && store.getters.isFocused ? requestAnimationFrame(scrollOn) : 0;
}

/** Scrolls around the focused element for as long as the stick is more than half way out. */
export function scrollByStick({ x, y }: StickPosition): void {
  const reach = (value: number): number => (Math.abs(value) > 0.5 ? value : 0);
  stick = { x: reach(x), y: reach(y) };
  if (frame || !(stick.x || stick.y)) return;
  lastTime = performance.now();
  frame = requestAnimationFrame(scrollOn);
}
