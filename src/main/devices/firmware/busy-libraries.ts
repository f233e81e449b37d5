import { sleep } from '#common/times.ts';

/** By the libraries' names, what has not returned yet. Other firmware might reach the controller that one hangs at. */
export const busyLibraries = new Map<string, Promise<unknown>>();

/** Gives nothing when it takes longer, in milliseconds. The library then counts as busy until it returns. */
export function awaitLibrary<Result>(
  library: string,
  work: Promise<Result>,
  longest: number,
): Promise<Result | void> {
  const end = (): void => {
    if (busyLibraries.get(library) === work) busyLibraries.delete(library);
  };
  busyLibraries.set(library, work);
  work.then(end, end);
  return Promise.race([work, sleep(longest)]);
}
