import { sleep } from '#common/times.ts';

/**
 * Native libraries with a call that has not returned in time, by name, with that call. Such a library gets no other
 * firmware, as that might reach the controller that it hangs at.
 */
export const hangingLibraries = new Map<string, Promise<unknown>>();

/**
 * Waits for a library's work, and resolves to undefined after the timeout in milliseconds. The library then counts as
 * hanging until the work returns.
 */
export function awaitLibrary<Result>(
  library: string,
  work: Promise<Result>,
  timeout: number,
): Promise<Result | void> {
  let hasReturned = false;
  const onReturn = (): void => {
    hasReturned = true;
    if (hangingLibraries.get(library) === work) hangingLibraries.delete(library);
  };
  work.then(onReturn, onReturn);
  const onTimeout = (): void => void (hasReturned || hangingLibraries.set(library, work));
  return Promise.race([work, sleep(timeout).then(onTimeout)]);
}
