/** The same row of numbers between 0 and 1 in every build. */
export function dice(seed: number): () => number {
  let state = seed;
  return () => {
    state = (state * 16807) % 2147483647;
    return (state % 10000) / 10000;
  };
}
