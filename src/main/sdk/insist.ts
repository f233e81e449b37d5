const TRIES = 4;

/** Reads again when there is no answer. The library has already waited for it, so the next try follows at once. */
export async function insist<Answer>(read: () => Promise<Answer | null>): Promise<Answer | null> {
  for (let tried = 1; tried < TRIES; tried++) {
    const answer = await read();
    if (answer !== null) return answer;
  }
  return read();
}
