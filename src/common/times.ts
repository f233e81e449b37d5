const SECOND = 1000;
const MINUTE = 60 * SECOND;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;

/** A duration in its largest unit only, such as 3h. */
export function getTimeDiffStr(duration: number): string {
  if (duration >= DAY) return `${Math.floor(duration / DAY)}d`;
  if (duration >= HOUR) return `${Math.floor(duration / HOUR)}h`;
  if (duration >= MINUTE) return `${Math.floor(duration / MINUTE)}min`;
  return `${Math.round(duration / SECOND)}s`;
}

export const sleep = (duration: number): Promise<void> =>
  new Promise((resolve) => void setTimeout(resolve, duration));

/** For trying again: each call sleeps twice as long as the one before, up to the longest. In milliseconds. */
export function growingPause(first: number, longest: number): () => Promise<void> {
  let next = first;
  return () => {
    const duration = next;
    next = Math.min(2 * next, longest);
    return sleep(duration);
  };
}
