import { sleep } from '#common/times.ts';
import { Turns } from '../../support/turns.ts';
import type { Sdk } from './sdk.ts';
import { SUCCESS } from './status.ts';

type Call = Sdk['call'];

// In milliseconds:
/** A call that takes longer has got no answer from the controller. Others take a few milliseconds. */
export const SLOWEST_ANSWER = 250;
/** Longer than any call takes. Without a call for so long, the other controllers count as idle. */
const IDLE_AFTER = 1000;
/** A silent controller's call waits for the others no longer than this. */
const LONGEST_WAIT = 2000;
const CHECK_INTERVAL = 50;

/**
 * Orders the calls of all controllers of one library. The library carries out one call after the other, and blocks
 * for long if a controller doesn't answer. So a silent controller has only one call at a time in the queue, and that
 * waits until the other controllers are idle.
 */
export class CallQueue {
  readonly #turns = new Turns();
  /** When a controller that answers was last called. */
  #lastUse = -Infinity;

  /** Returns a function that carries out the calls of one controller in the order of this queue. */
  queued(call: Call): Call {
    const ownTurns = new Turns();
    let isSilent = false;
    const callAndTime: Call = async (request) => {
      const begin = performance.now();
      const answer = await call(request);
      isSilent = answer.result < SUCCESS && performance.now() - begin > SLOWEST_ANSWER;
      return answer;
    };
    const enqueue: Call = (request) => this.#turns.take(() => callAndTime(request));
    return (request) => {
      if (isSilent)
        return ownTurns.take(() => this.#untilOthersIdle(() => isSilent).then(() => enqueue(request)));
      this.#lastUse = performance.now();
      return enqueue(request);
    };
  }

  /** Also resolves when the controller has answered an earlier call, or after the longest wait. */
  async #untilOthersIdle(isSilent: () => boolean): Promise<void> {
    const latest = performance.now() + LONGEST_WAIT;
    while (isSilent() && performance.now() < Math.min(this.#lastUse + IDLE_AFTER, latest))
      await sleep(CHECK_INTERVAL);
  }
}
