import { sleep } from '#common/times.ts';

const REPLY_TIMEOUT = 1500;
const MAX_WAIT = 15_000;

/** What the program finishes before it ends, such as the last commands to the controllers. */
const unfinishedWork = new Set<Promise<unknown>>();
/** When a controller last replied, as a time of `performance.now`. */
let lastReplyAt = -Infinity;

/** Call whenever a controller has replied. */
export const noteControllerReply = (): void => void (lastReplyAt = performance.now());

/** Resolves when no controller has replied for 1.5 seconds, but after 15 seconds at the latest. */
export async function untilNoMoreReplies(): Promise<void> {
  const startedAt = performance.now();
  const remainingTime = (): number => {
    const quietSince = Math.max(lastReplyAt, startedAt);
    return Math.min(quietSince + REPLY_TIMEOUT, startedAt + MAX_WAIT) - performance.now();
  };
  // Each reply that arrives in the meantime prolongs the wait.
  while (remainingTime() > 0) await sleep(remainingTime());
}

/** Keeps a promise in the set `pending` until it has settled. Returns the promise itself. */
function track<Work extends Promise<unknown>>(pending: Set<Promise<unknown>>, work: Work): Work {
  const remove = (): void => void pending.delete(work);
  pending.add(work);
  work.then(remove, remove);
  return work;
}

/** Makes the program wait for this work before it ends, unless the controllers no longer reply. Returns the work. */
export const finishBeforeQuit = <Work extends Promise<unknown>>(work: Work): Work =>
  track(unfinishedWork, work);

/**
 * Waits for the work that was passed to `finishBeforeQuit` so far, but only while the controllers still reply. Returns
 * undefined if there is no such work.
 */
export function untilWorkFinished(): Promise<void> | undefined {
  if (!unfinishedWork.size) return undefined;
  const awaitedWork = [...unfinishedWork];
  const endOfWait = Promise.race([Promise.allSettled(awaitedWork), untilNoMoreReplies()]);
  // Some work may never end, so a later call must not wait for the same work again.
  return endOfWait.then(() => awaitedWork.forEach((work) => unfinishedWork.delete(work)));
}

/** The running calls of native libraries. They have threads of their own, and may never return. */
const libraryWork = new Set<Promise<unknown>>();
export const trackLibraryWork = <Work extends Promise<unknown>>(work: Work): Work => track(libraryWork, work);

/** True while a native library runs. This process can't end by itself then, so it has to be killed. */
export const isLibraryRunning = (): boolean => libraryWork.size > 0;
