import { Bus, type Direction } from '../messages/buses.ts';

const FIRST_DELAY = 500;
const FIRST_INTERVAL = 150;
const ACCELERATION = 0.9;
const SHORTEST_INTERVAL = 5;

/** The one direction that goes on while its key is held. */
let held: { direction: Direction; since: number } | undefined;
let timer: ReturnType<typeof setTimeout> | undefined;

const navigate = (direction: Direction): void => void Bus.emit('onGamepadNavigation', { direction });
const endKey = (direction: Direction): void => void Bus.emit('onGamepadNavigationKeyUp', { direction });

function stop(): void {
  clearTimeout(timer);
  held = undefined;
}

function repeat(direction: Direction, interval: number): void {
  const next = Math.max(interval * ACCELERATION, SHORTEST_INTERVAL);
  timer = setTimeout(repeat, next, direction, next);
  navigate(direction);
}

export const isRepeating = (): boolean => !!held && performance.now() - held.since >= FIRST_DELAY;

/** Goes on by itself, faster and faster, until a direction is released. */
export function pressDirection(direction: Direction): void {
  stop();
  held = { direction, since: performance.now() };
  timer = setTimeout(repeat, FIRST_DELAY, direction, FIRST_INTERVAL);
  navigate(direction);
}

export function releaseDirection(direction: Direction): void {
  const wasTap = held && performance.now() - held.since < FIRST_DELAY;
  stop();
  if (wasTap) endKey(direction);
}

export function resetNavigation(): void {
  const direction = held?.direction;
  stop();
  if (direction) endKey(direction);
}
