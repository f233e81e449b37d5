/** The system buffers so many reports for a program that is late, and drops older ones. */
const MAX_BUFFERED = 64;

/**
 * Calls a function so many times a second on average, even if the timers are late. Returns a function that stops it.
 */
export function repeat(rate: number, action: () => void): () => void {
  const start = performance.now();
  let callCount = 0;
  const catchUp = (): void => {
    const dueCount = Math.floor(((performance.now() - start) * rate) / 1000);
    for (callCount = Math.max(callCount, dueCount - MAX_BUFFERED); callCount < dueCount; callCount++)
      action();
  };
  const timer = setInterval(catchUp, Math.max(1000 / rate, 1));
  return () => clearInterval(timer);
}
