/** Returns a function for random numbers from 0 to 1, whose order only depends on the seed. The seed can't be 0. */
export function randomNumbers({ seed }: { seed: number }): () => number {
  let state = seed;
  return () => {
    state = (state * 16807) % (2 ** 31 - 1);
    return (state % 10000) / 10000;
  };
}
