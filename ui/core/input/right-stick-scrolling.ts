import type { StickPosition } from '#common/records/gamepad.ts';
import { store } from '../store/store.ts';
import { scrollAroundFocus } from './scroll-areas.ts';

/** How fast a fully tilted stick scrolls, in px per ms. */
const SPEED = 1.2;

/** The position of the right stick. On each axis, a tilt up to halfway counts as 0. */
let stick: StickPosition = { x: 0, y: 0 };
/** The id of the next animation frame, or 0 while nothing scrolls. */
let requestedFrame = 0;
let lastFrameTime = 0;

function scroll(time: number): void {
  const distance = (time - lastFrameTime) * SPEED;
  lastFrameTime = time;
  const { x, y } = stick;
  if (x) scrollAroundFocus(x < 0 ? 'left' : 'right', Math.abs(x) * distance, 'instant');
  if (y) scrollAroundFocus(y < 0 ? 'up' : 'down', Math.abs(y) * distance, 'instant');
  const goesOn = (x || y) && store.getters.isFocused;
  requestedFrame = goesOn ? requestAnimationFrame(scroll) : 0;
}

/** Call with each new position of the right stick. It scrolls the area around the focused element. */
export function scrollByStick({ x, y }: StickPosition): void {
  const withoutSmallTilt = (value: number): number => (Math.abs(value) > 0.5 ? value : 0);
  stick = { x: withoutSmallTilt(x), y: withoutSmallTilt(y) };
  // While the window is in the background, the stick belongs to the game in front of it.
  const mayScroll = (stick.x || stick.y) && store.getters.isFocused;
  const isScrolling = requestedFrame !== 0;
  if (isScrolling || !mayScroll) return;
  lastFrameTime = performance.now();
  requestedFrame = requestAnimationFrame(scroll);
}
