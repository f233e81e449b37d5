/** Returns a function that gives random numbers from 0 to 1. For the same seed they are the same in every build. */
export function randomNumbers(seed: number): () => number {
  let state = seed;
  return () => {
    state = (state * 16807) % 2147483647;
    return (state % 10000) / 10000;
  };
}
