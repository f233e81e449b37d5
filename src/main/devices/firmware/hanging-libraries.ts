import { sleep } from '#common/times.ts';

/** By their names, with what has not returned. Other firmware might reach the controller that one hangs at. */
export const hangingLibraries = new Map<string, Promise<unknown>>();

/** Gives nothing when it takes longer, in milliseconds. The library then hangs until it returns. */
export function awaitLibrary<Result>(
  library: string,
  work: Promise<Result>,
  longest: number,
): Promise<Result | void> {
  let isOver = false;
  const end = (): void => {
    isOver = true;
    if (hangingLibraries.get(library) === work) hangingLibraries.delete(library);
  };
  work.then(end, end);
  const giveUp = (): void => void (isOver || hangingLibraries.set(library, work));
  return Promise.race([work, sleep(longest).then(giveUp)]);
}
