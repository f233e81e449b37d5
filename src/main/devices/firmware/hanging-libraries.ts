/**
 * The native libraries that hang, by their file names, each with the work that it hasn't finished in time. Such a
 * library must not get the firmware for another controller: it might write that to the controller at which it hangs.
 */
export const hangingLibraries = new Map<string, Promise<unknown>>();

/**
 * Waits for a library's work, and resolves to its result. If the work takes longer than the timeout in milliseconds,
 * resolves to undefined, and the library counts as hanging until the work ends.
 */
export function awaitLibrary<Result>(
  library: string,
  work: Promise<Result>,
  timeout: number,
): Promise<Result | void> {
  const timedOut = new Promise<void>((resolve) => {
    const timer = setTimeout(() => {
      hangingLibraries.set(library, work);
      resolve();
    }, timeout);
    const onEnd = (): void => {
      clearTimeout(timer);
      // If the library hangs at other work by now, it still counts as hanging.
      if (hangingLibraries.get(library) === work) hangingLibraries.delete(library);
    };
    work.then(onEnd, onEnd);
  });
  return Promise.race([work, timedOut]);
}
