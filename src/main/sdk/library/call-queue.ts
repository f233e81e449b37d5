import { sleep } from '#common/times.ts';
import { Turns } from '../../support/turns.ts';
import type { Sdk } from './sdk.ts';
import { SUCCESS } from './status.ts';

type Call = Sdk['call'];

/** In milliseconds. Without an answer, a call takes longer than this; others take a few. */
export const SILENCE = 250;
/** The others need nothing at the moment when none has called for so long. */
const REST = 50;
const LONGEST_COURTESY = 2000;

/**
 * A library carries out one call after the other, and waits long for a controller that doesn't answer. So such a one has
 * only one call at a time, and lets the others go first.
 */
export class CallQueue {
  readonly #turns = new Turns();
  #answeredAt = -Infinity;

  /** For the calls of one controller. */
  entranceFor(call: Call): Call {
    const own = new Turns();
    let isSilent = false;
    const run: Call = async (wish) => {
      const begin = performance.now();
      const answer = await call(wish);
      isSilent = answer.result < SUCCESS && performance.now() - begin > SILENCE;
      if (!isSilent) this.#answeredAt = performance.now();
      return answer;
    };
    return (wish) =>
      own.take(async () => {
        if (isSilent) await this.#othersRest();
        return this.#turns.take(() => run(wish));
      });
  }

  async #othersRest(): Promise<void> {
    const latest = performance.now() + LONGEST_COURTESY;
    while (performance.now() < Math.min(this.#answeredAt + REST, latest)) await sleep(REST);
  }
}
