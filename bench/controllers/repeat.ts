/** What the system keeps for a program that is late; older reports are lost. */
const BUFFERED = 64;

/** Calls so many times a second on average, however late the timers are. Returns a function that ends it. */
export function repeat(rate: number, call: () => void): () => void {
  const start = performance.now();
  let done = 0;
  const catchUp = (): void => {
    const due = Math.floor(((performance.now() - start) * rate) / 1000);
    for (done = Math.max(done, due - BUFFERED); done < due; done++) call();
  };
  const timer = setInterval(catchUp, Math.max(1000 / rate, 1));
  return () => clearInterval(timer);
}
