/** The most calls that are made up for if a timer was late. The system also drops older input reports. */
const MAX_MISSED_CALLS = 64;

/** Calls a function this many times a second, until the returned function is called. Makes up for late timers. */
export function repeat(callsPerSecond: number, action: () => void): () => void {
  const start = performance.now();
  let callCount = 0;
  const makeDueCalls = (): void => {
    const dueCount = Math.floor(((performance.now() - start) * callsPerSecond) / 1000);
    // Calls that are too old count as made.
    callCount = Math.max(callCount, dueCount - MAX_MISSED_CALLS);
    for (; callCount < dueCount; callCount++) action();
  };
  const timer = setInterval(makeDueCalls, Math.max(1000 / callsPerSecond, 1));
  return () => clearInterval(timer);
}
