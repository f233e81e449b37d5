import { sleep } from '#common/times.ts';

interface RetryPolicy {
  attempts: number;
  /** Between two attempts, in milliseconds. */
  pause: number;
  /** After so many milliseconds, no further attempt begins. */
  timeLimit?: number;
}

/** For calls that read. The library has already waited for the answer, so the next attempt follows at once. */
export const forReading: RetryPolicy = { attempts: 4, pause: 0 };
/** For calls that must not get lost. A controller can be busy for a second while it stores earlier changes. */
export const forWriting: RetryPolicy = { attempts: 10, pause: 150 };

/** Repeats a call until its result isn't null. Resolves to null if all attempts fail. */
export async function retry<Result>(
  call: () => Promise<Result | null>,
  { attempts, pause, timeLimit = Infinity } = forReading,
): Promise<Result | null> {
  const begin = performance.now();
  for (let attempt = 1; attempt < attempts; attempt++) {
    const result = await call();
    if (result !== null || performance.now() - begin > timeLimit) return result;
    if (pause) await sleep(pause);
  }
  return call();
}
