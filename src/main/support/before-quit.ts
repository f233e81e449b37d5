import { sleep } from '#common/times.ts';

/** In milliseconds. */
const PATIENCE = 500;

const unfinished = new Set<Promise<unknown>>();

/** The program does not end in the middle of this, unless it takes too long. */
export function finishBeforeQuit<Work extends Promise<unknown>>(work: Work): Work {
  const finish = (): void => void unfinished.delete(work);
  unfinished.add(work);
  work.then(finish, finish);
  return work;
}

/** Undefined when there is nothing to wait for. */
export function untilFinished(): Promise<void> | undefined {
  if (!unfinished.size) return undefined;
  return Promise.race([Promise.allSettled(unfinished), sleep(PATIENCE)]).then(() => unfinished.clear());
}
