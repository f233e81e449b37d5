import { sleep } from '#common/times.ts';

/** How often a failed call is repeated. Times are in milliseconds. */
interface RetryPolicy {
  attempts: number;
  pause: number;
  /** After this time, no further attempt begins. */
  timeLimit?: number;
}

/** For calls that read. The next attempt follows at once, as the library has already waited for an answer. */
export const briefRetries: RetryPolicy = { attempts: 4, pause: 0 };
/** For calls that must not get lost. A controller can be busy for a second while it stores earlier changes. */
export const patientRetries: RetryPolicy = { attempts: 10, pause: 150 };

/** The results of calls that return nothing else to `retry`. `DONE` can also mean that a call has become needless. */
export const DONE = true;
export const TRY_AGAIN = null;
export type TryResult = typeof DONE | typeof TRY_AGAIN;

/** Repeats a call until its result isn't null. Resolves to null if all attempts have failed. */
export async function retry<Result>(
  call: () => Promise<Result | null>,
  { attempts, pause, timeLimit = Infinity } = briefRetries,
): Promise<Result | null> {
  const begin = performance.now();
  for (let attempt = 1; ; attempt++) {
    const result = await call();
    const isLastAttempt = attempt === attempts || performance.now() - begin > timeLimit;
    if (result !== null || isLastAttempt) return result;
    if (pause) await sleep(pause);
  }
}
