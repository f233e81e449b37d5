import { sleep } from '#common/times.ts';
import type { NativeCall, NativeResult } from '../../support/native-library.ts';
import { TaskQueue } from '../../support/task-queue.ts';
import type { Sdk } from './sdk.ts';
import { SUCCESS } from './status.ts';

// These times are in milliseconds.
/** If a failed call took longer, the controller hasn't answered. A call with an answer takes a few milliseconds. */
export const SLOWEST_ANSWER = 250;
/** A call to a silent controller waits until no other controller was called for this time. */
const IDLE_AFTER = 1000;
/** A call to a silent controller waits no longer than this for the others. */
const LONGEST_WAIT = 2000;
const CHECK_INTERVAL = 50;

/** The calls to all controllers of one library, which carries out one call after the other. */
export class CallQueue extends TaskQueue {
  /** When a controller that answers was last called. */
  lastUse = -Infinity;
}

/**
 * Makes the calls to one controller. As a call to a silent one blocks the library for long, a silent controller gets
 * only one call at a time, which waits until the other controllers are idle.
 */
export class ControllerCalls implements Sdk {
  #isSilent = false;
  /** Holds back the calls while the controller is silent. Only one at a time gets into the common queue. */
  readonly #callsWhileSilent = new TaskQueue();

  constructor(
    private readonly commonQueue: CallQueue,
    private readonly callLibrary: Sdk['call'],
  ) {}

  call(nativeCall: NativeCall): Promise<NativeResult> {
    if (this.#isSilent) {
      // The call is likely to block the library for long, so other controllers go first.
      return this.#callsWhileSilent.run(async () => {
        await this.#untilOthersIdle();
        return this.#enqueue(nativeCall);
      });
    }
    // Silent controllers compare with this time in `#untilOthersIdle`, to let this call go first.
    this.commonQueue.lastUse = performance.now();
    return this.#enqueue(nativeCall);
  }

  #enqueue(nativeCall: NativeCall): Promise<NativeResult> {
    return this.commonQueue.run(() => this.#callAndCheckSilence(nativeCall));
  }

  async #callAndCheckSilence(nativeCall: NativeCall): Promise<NativeResult> {
    const begin = performance.now();
    const answer = await this.callLibrary(nativeCall);
    const hasFailed = answer.result < SUCCESS;
    this.#isSilent = hasFailed && performance.now() - begin > SLOWEST_ANSWER;
    return answer;
  }

  /**
   * Waits until the other controllers are idle, or `LONGEST_WAIT` has passed. Ends early if this controller has
   * answered an earlier call.
   */
  async #untilOthersIdle(): Promise<void> {
    const waitingSince = performance.now();
    const areOthersIdle = (): boolean => performance.now() >= this.commonQueue.lastUse + IDLE_AFTER;
    const hasWaitedEnough = (): boolean => performance.now() >= waitingSince + LONGEST_WAIT;
    while (this.#isSilent && !areOthersIdle() && !hasWaitedEnough()) await sleep(CHECK_INTERVAL);
  }
}
