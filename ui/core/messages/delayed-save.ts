import { commitFormField } from '../utils/fields.ts';

interface PendingSave {
  /** What the save changes. A newer save with the same target replaces this one. */
  target: string;
  send: () => void;
}

/** How long a save waits for further edits, in ms. */
const DELAY = 300;

let pendingSave: PendingSave | undefined;
let timer: ReturnType<typeof setTimeout> | undefined;

export function sendPendingSave(): void {
  clearTimeout(timer);
  const save = pendingSave;
  pendingSave = undefined;
  save?.send();
}

/**
 * Calls `send` after a short delay, unless a newer save with the same target replaces this one. If the pending save has
 * another target, it is sent at once, so that none is lost and their order is kept.
 */
export function scheduleSave(target: readonly unknown[], send: () => void): void {
  const save = { target: JSON.stringify(target), send };
  if (pendingSave?.target !== save.target) sendPendingSave();
  clearTimeout(timer);
  pendingSave = save;
  timer = setTimeout(sendPendingSave, DELAY);
}

/** Sends all edits now. Call before a switch to another slot, a reset, or the end of the program. */
export function finishEdits(): void {
  commitFormField();
  sendPendingSave();
}
