import { sleep } from '#common/times.ts';
import { Turns } from '../../support/turns.ts';
import type { Sdk } from './sdk.ts';
import { SUCCESS } from './status.ts';

type Call = Sdk['call'];

/** In milliseconds. Without an answer, a call takes longer than this; others take a few. */
export const SILENCE = 250;
/** The others are not in use when none has called for so long, which is longer than any call takes. */
const REST = 1000;
const LONGEST_COURTESY = 2000;
const PACE = 50;

/**
 * A library carries out one call after the other, and waits long for a controller that doesn't answer. So such a one has
 * only one call at a time, and lets the others go first.
 */
export class CallQueue {
  readonly #turns = new Turns();
  /** By one that answers. */
  #usedAt = -Infinity;

  /** For the calls of one controller. */
  entranceFor(call: Call): Call {
    const own = new Turns();
    let isSilent = false;
    const run: Call = async (wish) => {
      const begin = performance.now();
      const answer = await call(wish);
      isSilent = answer.result < SUCCESS && performance.now() - begin > SILENCE;
      return answer;
    };
    const enter: Call = (wish) => this.#turns.take(() => run(wish));
    return (wish) => {
      if (isSilent) return own.take(() => this.#othersRest(() => isSilent).then(() => enter(wish)));
      this.#usedAt = performance.now();
      return enter(wish);
    };
  }

  /** Or the one that waits has answered another call. */
  async #othersRest(isSilent: () => boolean): Promise<void> {
    const latest = performance.now() + LONGEST_COURTESY;
    while (isSilent() && performance.now() < Math.min(this.#usedAt + REST, latest)) await sleep(PACE);
  }
}
