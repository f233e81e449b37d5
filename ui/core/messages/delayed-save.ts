import { isRecord } from '#common/plain-data.ts';

interface Save {
  target: string;
  leave: () => void;
}

let waiting: Save | undefined;
let timer: ReturnType<typeof setTimeout> | undefined;

/**
 * Call before anything that the waiting save must not follow: another slot, a reset, a new reading.
 * Tells whether one was waiting.
 */
export function sendWaitingSave(): boolean {
  clearTimeout(timer);
  const save = waiting;
  waiting = undefined;
  save?.leave();
  return save !== undefined;
}

/**
 * Sends the last of a burst of saves. Only a newer save with the same target replaces a waiting one;
 * for any other target the waiting one leaves at once, so nothing is lost and the order is kept.
 */
export function saveLater(target: unknown[], leave: () => void, wait: number): void {
  const save = { target: JSON.stringify(target), leave };
  if (waiting?.target !== save.target) sendWaitingSave();
  clearTimeout(timer);
  waiting = save;
  timer = setTimeout(sendWaitingSave, wait);
}

/** The names of all members, which tell one part of a section from another. */
export function memberNames(value: unknown): unknown {
  if (!isRecord(value)) return null;
  return Object.keys(value)
    .sort()
    .map((name) => [name, memberNames(value[name])]);
}
