import { deviceEventEmitter } from '../../events/event-channels.ts';
import { stickCodes, type Library } from '../build2/stored-records.ts';
import type { NativeDevice } from '../connections.ts';
import { SLOWEST_ANSWER } from '../library/call-queue.ts';
import type { Ability, AbilityContext } from '../native-model.ts';
import * as records from './stored-records.ts';

const KEEP_AWAKE = [96, 0];
/** How many heartbeats in a row can pass without a command to a silent controller. There is one heartbeat a second. */
const MAX_SKIPPED_HEARTBEATS = 10;

/** Sends a command at each heartbeat, an event that only comes while the window has the focus. */
export function keepAwake({ library }: NativeDevice<Library>): () => void {
  let isAwaitingAnswer = false;
  let unansweredCommands = 0;
  let heartbeatsToSkip = 0;
  /** Sends the command. Skips ever more heartbeats while the controller is silent, as each call blocks the library. */
  const onHeartbeat = async (): Promise<void> => {
    if (isAwaitingAnswer) return;
    if (heartbeatsToSkip > 0) {
      heartbeatsToSkip -= 1;
      return;
    }
    isAwaitingAnswer = true;
    const begin = performance.now();
    await library.executeP6S(KEEP_AWAKE, null).finally(() => (isAwaitingAnswer = false));
    const isSilent = performance.now() - begin > SLOWEST_ANSWER;
    unansweredCommands = isSilent ? unansweredCommands + 1 : 0;
    heartbeatsToSkip = Math.min(unansweredCommands, MAX_SKIPPED_HEARTBEATS);
  };
  void onHeartbeat();
  deviceEventEmitter.on('profileHeartbeat', onHeartbeat);
  return () => deviceEventEmitter.off('profileHeartbeat', onHeartbeat);
}

/** Returns the direction of a distance as -1, 0 or 1. What is no number counts as 0. */
function oneStepOf(distance: number): number {
  return Math.sign(Math.trunc(Number(distance) || 0));
}

/** Moves the point where a stick rests: with each request by at most one step horizontally, and one vertically. */
export const stickCentring = ({ device: { library, handle } }: AbilityContext<Library>): Ability => ({
  requests: {
    reqSetStickCenter({ side, payload: { x, y } }) {
      const stickCode = side === 'Right' ? stickCodes.Right : stickCodes.Left;
      const centreRecord = records.stickCentre(stickCode);
      // `write` replaces the first byte by the code of the stick.
      const bytes = Uint8Array.of(0, oneStepOf(x), oneStepOf(y));
      return centreRecord.write(library, handle, bytes);
    },
  },
});
