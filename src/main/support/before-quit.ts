import { sleep } from '#common/times.ts';

/** So long something may take to arrive, in milliseconds. */
const PATIENCE = 1500;
/** Nobody waits longer than this for the end of the program, whatever still arrives. */
const LONGEST = 15_000;

const unfinished = new Set<Promise<unknown>>();
let arrivedAt = -Infinity;

/** A controller has answered, so the rest of what is on its way there can arrive, too. */
export const noteAnswer = (): void => void (arrivedAt = performance.now());

/** Resolves when no controller has answered for a while. */
export async function untilSilent(): Promise<void> {
  const begin = performance.now();
  for (let rest = PATIENCE; rest > 0;) {
    await sleep(rest);
    rest = Math.min(Math.max(arrivedAt, begin) + PATIENCE, begin + LONGEST) - performance.now();
  }
}

function keepIn<Work extends Promise<unknown>>(works: Set<Promise<unknown>>, work: Work): Work {
  const finish = (): void => void works.delete(work);
  works.add(work);
  work.then(finish, finish);
  return work;
}

/** The program does not end in the middle of this, unless it takes too long. */
export const finishBeforeQuit = <Work extends Promise<unknown>>(work: Work): Work => keepIn(unfinished, work);

/** On threads of their own, in code that may never return. */
const inLibraries = new Set<Promise<unknown>>();
export const noteInLibrary = <Work extends Promise<unknown>>(work: Work): Work => keepIn(inLibraries, work);

/** The process can't end by itself. It would wait for a library, unseen and maybe for ever. */
export const isHeldUp = (): boolean => inLibraries.size > 0;

/** Undefined when there is nothing to wait for. */
export function untilFinished(): Promise<void> | undefined {
  if (!unfinished.size) return undefined;
  return Promise.race([Promise.allSettled(unfinished), untilSilent()]).then(() => unfinished.clear());
}
