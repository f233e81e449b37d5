import { Bus, type Direction } from '../messages/buses.ts';

// All times are in ms. A held direction repeats faster and faster: each interval is `SHORTENING` times the last.
const REPEAT_DELAY = 500;
const FIRST_INTERVAL = 135;
const SHORTENING = 0.9;
const SHORTEST_INTERVAL = 5;

/** The held direction. If there are several, the one that was pressed last. */
let held: { direction: Direction; since: number } | undefined;
let repeatTimer: ReturnType<typeof setTimeout> | undefined;

const emitNavigation = (direction: Direction): void => void Bus.emit('onGamepadNavigation', { direction });
const emitKeyUp = (direction: Direction): void => void Bus.emit('onGamepadNavigationKeyUp', { direction });

function stopRepeating(): void {
  clearTimeout(repeatTimer);
  held = undefined;
}

function repeat(direction: Direction, interval: number): void {
  const nextInterval = Math.max(interval * SHORTENING, SHORTEST_INTERVAL);
  repeatTimer = setTimeout(repeat, interval, direction, nextInterval);
  emitNavigation(direction);
}

export const isRepeating = (): boolean => !!held && performance.now() - held.since >= REPEAT_DELAY;

/** Emits a direction now, and then repeats it faster and faster until any direction is released or pressed. */
export function pressDirection(direction: Direction): void {
  stopRepeating();
  held = { direction, since: performance.now() };
  repeatTimer = setTimeout(repeat, REPEAT_DELAY, direction, FIRST_INTERVAL);
  emitNavigation(direction);
}

/** Ends the press of a direction. The release is only emitted after a short press, which has not repeated. */
export function releaseDirection(direction: Direction): void {
  const wasShortPress = held && !isRepeating();
  stopRepeating();
  if (wasShortPress) emitKeyUp(direction);
}

/** Call when the release of a held key may never be reported, such as when the window loses the focus. */
export function resetNavigation(): void {
  const direction = held?.direction;
  stopRepeating();
  if (direction) emitKeyUp(direction);
}
