import { sleep } from '#common/times.ts';

/** How long the program waits for the next reply of any controller before it ends, in milliseconds. */
const REPLY_TIMEOUT = 1500;
/** How long it waits at most, even if controllers keep replying, in milliseconds. */
const MAX_WAIT = 15_000;

const unfinishedWork = new Set<Promise<unknown>>();
let lastReplyAt = -Infinity;

/** Call with each reply of a controller. As long as controllers reply, they can also receive what is still pending. */
export const noteReply = (): void => void (lastReplyAt = performance.now());

/** Resolves when no controller has replied for a while. */
export async function untilSilent(): Promise<void> {
  const startedAt = performance.now();
  for (let remaining = REPLY_TIMEOUT; remaining > 0;) {
    await sleep(remaining);
    const timeoutAt = Math.max(lastReplyAt, startedAt) + REPLY_TIMEOUT;
    remaining = Math.min(timeoutAt, startedAt + MAX_WAIT) - performance.now();
  }
}

/** Keeps the promise in the set until it settles. */
function track<Work extends Promise<unknown>>(pending: Set<Promise<unknown>>, work: Work): Work {
  const remove = (): void => void pending.delete(work);
  pending.add(work);
  work.then(remove, remove);
  return work;
}

/** The program waits for this work before it ends, unless controllers stop replying or it takes too long. */
export const finishBeforeQuit = <Work extends Promise<unknown>>(work: Work): Work =>
  track(unfinishedWork, work);

/** Resolves when all such work is finished, or can't be. Undefined if there is none. */
export function untilFinished(): Promise<void> | undefined {
  if (!unfinishedWork.size) return undefined;
  return Promise.race([Promise.allSettled(unfinishedWork), untilSilent()]).then(() => unfinishedWork.clear());
}

/** Work of native libraries. It runs on separate threads, and may never end. */
const libraryWork = new Set<Promise<unknown>>();
export const trackLibraryWork = <Work extends Promise<unknown>>(work: Work): Work => track(libraryWork, work);

/** If true, the process has to be killed: it can't end before the library returns, which may never happen. */
export const isLibraryRunning = (): boolean => libraryWork.size > 0;
