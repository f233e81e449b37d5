import { leaveField } from '../utils/fields.ts';

interface Save {
  target: string;
  leave: () => void;
}

/** A save waits this long for the next edit. */
const WAIT = 300;

let waiting: Save | undefined;
let timer: ReturnType<typeof setTimeout> | undefined;

export function sendWaitingSave(): void {
  clearTimeout(timer);
  const save = waiting;
  waiting = undefined;
  save?.leave();
}

/**
 * Sends the last of a burst of saves. Only a newer save with the same target replaces a waiting one;
 * for any other target the waiting one leaves at once, so nothing is lost and the order is kept.
 */
export function saveLater(target: readonly unknown[], leave: () => void): void {
  const save = { target: JSON.stringify(target), leave };
  if (waiting?.target !== save.target) sendWaitingSave();
  clearTimeout(timer);
  waiting = save;
  timer = setTimeout(sendWaitingSave, WAIT);
}

/** Call before anything that edits must not follow: another slot, a reset, the end. What is being typed is one, too. */
export function finishEdits(): void {
  leaveField();
  sendWaitingSave();
}
