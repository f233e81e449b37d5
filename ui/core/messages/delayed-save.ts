import { commitField } from '../utils/fields.ts';

interface PendingSave {
  target: string;
  send: () => void;
}

/** How long a save waits for the next edit, in ms. */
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
 * Sends only the last of several saves with the same target that follow each other quickly. A save with another target
 * first sends the pending one, so none is lost and their order is kept.
 */
export function scheduleSave(target: readonly unknown[], send: () => void): void {
  const save = { target: JSON.stringify(target), send };
  if (pendingSave?.target !== save.target) sendPendingSave();
  clearTimeout(timer);
  pendingSave = save;
  timer = setTimeout(sendPendingSave, DELAY);
}

/**
 * Sends all edits now, including what is being typed. Call before anything after which they would come too late: a
 * switch to another slot, a reset, the end of the program.
 */
export function finishEdits(): void {
  commitField();
  sendPendingSave();
}
