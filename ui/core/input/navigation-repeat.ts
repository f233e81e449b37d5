import { Bus, type Direction } from '../messages/buses.ts';

/** How long a direction is held before it repeats, in ms. */
const FIRST_DELAY = 500;
/** The time between two repeats, in ms. Each repeat, the first one included, shortens it by the factor below. */
const START_INTERVAL = 150;
const SHORTENING = 0.9;
const SHORTEST_INTERVAL = 5;

/** The direction that repeats while its key is held: the one pressed last. */
let held: { direction: Direction; since: number } | undefined;
let timer: ReturnType<typeof setTimeout> | undefined;

const emitNavigation = (direction: Direction): void => void Bus.emit('onGamepadNavigation', { direction });
const emitKeyUp = (direction: Direction): void => void Bus.emit('onGamepadNavigationKeyUp', { direction });

function stop(): void {
  clearTimeout(timer);
  held = undefined;
}

/** Emits a held direction, and again after a shorter interval than the last one. */
function repeat(direction: Direction, interval: number): void {
  const nextInterval = Math.max(interval * SHORTENING, SHORTEST_INTERVAL);
  timer = setTimeout(repeat, nextInterval, direction, nextInterval);
  emitNavigation(direction);
}

export const isRepeating = (): boolean => !!held && performance.now() - held.since >= FIRST_DELAY;

/** Emits the direction now, and then again and again, faster and faster, until any direction is released. */
export function pressDirection(direction: Direction): void {
  stop();
  held = { direction, since: performance.now() };
  timer = setTimeout(repeat, FIRST_DELAY, direction, START_INTERVAL);
  emitNavigation(direction);
}

/** Ends the repeat. The release itself is only emitted if the direction has not repeated yet. */
export function releaseDirection(direction: Direction): void {
  const wasTap = held && performance.now() - held.since < FIRST_DELAY;
  stop();
  if (wasTap) emitKeyUp(direction);
}

/** Ends the repeat when the release of its key can't be expected any more, such as in a window without the focus. */
export function resetNavigation(): void {
  const direction = held?.direction;
  stop();
  if (direction) emitKeyUp(direction);
}
