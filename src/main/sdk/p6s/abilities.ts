import { deviceEventEmitter } from '../../events/event-channels.ts';
import type { NativeDevice } from '../arrivals.ts';
import type { Library } from '../build2/places.ts';
import { SILENCE } from '../library/call-queue.ts';
import type { Ability, Served } from '../native-model.ts';
import { centre } from './places.ts';

const HEARTBEAT = 96;
const NOTIFY = 0;
/** Beats, of which there is one a second. */
const MOST_LEFT_OUT = 10;

/** The controller wants to hear now and then that it is needed. */
export function heartbeat({ library }: NativeDevice<Library>): () => void {
  let isUnderWay = false;
  let [unanswered, leftOut] = [0, 0];
  const beat = async (): Promise<void> => {
    // A silent one keeps the library from others.
    if (isUnderWay || leftOut++ < unanswered) return;
    isUnderWay = true;
    const begin = performance.now();
    await library.executeP6S([HEARTBEAT, NOTIFY], null).finally(() => (isUnderWay = false));
    const isSilent = performance.now() - begin > SILENCE;
    unanswered = isSilent ? Math.min(unanswered + 1, MOST_LEFT_OUT) : 0;
    leftOut = 0;
  };
  void beat();
  deviceEventEmitter.on('profileHeartbeat', beat);
  return () => deviceEventEmitter.off('profileHeartbeat', beat);
}

const step = (value: number): number => Math.sign(Math.trunc(Number(value) || 0));

/** Each request moves where a stick rests by one step. */
export const stickCentre = ({ device: { library, handle } }: Served<Library>): Ability => ({
  requests: {
    reqSetStickCenter: ({ side, payload: { x, y } }) =>
      centre(side === 'Right' ? 1 : 0).write(library, handle, Uint8Array.of(0, step(x), step(y))),
  },
});
