import { sleep } from '#common/times.ts';

interface Persistence {
  tries: number;
  /** In milliseconds. */
  pause: number;
  /** After so many, there is no other try. */
  patience?: number;
}

/** For questions. The library has already waited for the answer, so the next try follows at once. */
export const asking: Persistence = { tries: 4, pause: 0 };
/** For what must not get lost. A controller can be busy for a second, storing what it got before. */
export const storing = { tries: 10, pause: 150 };

/** Tries again when there is no answer. */
export async function insist<Answer>(
  ask: () => Promise<Answer | null>,
  { tries, pause, patience = Infinity } = asking,
): Promise<Answer | null> {
  const begin = performance.now();
  for (let tried = 1; tried < tries; tried++) {
    const answer = await ask();
    if (answer !== null || performance.now() - begin > patience) return answer;
    if (pause) await sleep(pause);
  }
  return ask();
}
