const SECOND = 1000;
const MINUTE = 60 * SECOND;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;

/** Formats a duration with its largest unit only, such as `3h`. The duration is in milliseconds. */
export function getTimeDiffStr(duration: number): string {
  if (duration >= DAY) return `${Math.floor(duration / DAY)}d`;
  if (duration >= HOUR) return `${Math.floor(duration / HOUR)}h`;
  if (duration >= MINUTE) return `${Math.floor(duration / MINUTE)}min`;
  return `${Math.round(duration / SECOND)}s`;
}

export const sleep = (milliseconds: number): Promise<void> =>
  new Promise((resolve) => void setTimeout(resolve, milliseconds));

/** Returns a function that sleeps between retries, longer each time: from `first` to `longest` milliseconds. */
export function createBackoff(first: number, longest: number): () => Promise<void> {
  let nextDuration = first;
  return () => {
    const duration = nextDuration;
    nextDuration = Math.min(2 * duration, longest);
    return sleep(duration);
  };
}
