import { deviceEventEmitter } from '../../events/event-channels.ts';
import type { Library } from '../build2/stored-records.ts';
import type { NativeDevice } from '../connections.ts';
import { SLOWEST_ANSWER } from '../library/call-queue.ts';
import type { Ability, AbilityContext } from '../native-model.ts';
import { stickCentre } from './stored-records.ts';

/** The codes of the command that keeps the controller awake. */
const HEARTBEAT = [96, 0];
/** The program's heartbeat comes once a second. */
const MAX_SKIPPED_HEARTBEATS = 10;

/**
 * Keeps the controller awake with a regular command, while the program has the focus. Returns a function that ends
 * that.
 */
export function startHeartbeat({ library }: NativeDevice<Library>): () => void {
  let isWaiting = false;
  let [unanswered, skipped] = [0, 0];
  const onHeartbeat = async (): Promise<void> => {
    // Calls to a silent controller block the library for all others. So it gets a command ever more rarely.
    if (isWaiting || skipped++ < unanswered) return;
    isWaiting = true;
    const begin = performance.now();
    await library.executeP6S(HEARTBEAT, null).finally(() => (isWaiting = false));
    const isSilent = performance.now() - begin > SLOWEST_ANSWER;
    unanswered = isSilent ? Math.min(unanswered + 1, MAX_SKIPPED_HEARTBEATS) : 0;
    skipped = 0;
  };
  void onHeartbeat();
  deviceEventEmitter.on('profileHeartbeat', onHeartbeat);
  return () => deviceEventEmitter.off('profileHeartbeat', onHeartbeat);
}

/** -1, 0 or 1. What is no number counts as 0. */
const directionOf = (value: number): number => Math.sign(Math.trunc(Number(value) || 0));

/** Each request moves the point where a stick rests by one step. */
export const stickCentring = ({ device: { library, handle } }: AbilityContext<Library>): Ability => ({
  requests: {
    reqSetStickCenter: ({ side, payload: { x, y } }) =>
      stickCentre(side === 'Right' ? 1 : 0).write(
        library,
        handle,
        Uint8Array.of(0, directionOf(x), directionOf(y)),
      ),
  },
});
