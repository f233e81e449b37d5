import { deviceEventEmitter } from '../../events/event-channels.ts';
import type { Library } from '../build2/places.ts';
import type { Ability, Served } from '../native-model.ts';
import { centre } from './places.ts';

const HEARTBEAT = 96;
const NOTIFY = 0;

/** The controller wants to hear now and then that it is needed. */
export function heartbeat({ device: { library } }: Served<Library>): Ability {
  let isUnderWay = false;
  const beat = async (): Promise<void> => {
    if (isUnderWay) return;
    isUnderWay = true;
    await library.executeP6S([HEARTBEAT, NOTIFY], null).finally(() => (isUnderWay = false));
  };
  void beat();
  deviceEventEmitter.on('profileHeartbeat', beat);
  return { requests: {}, end: () => deviceEventEmitter.off('profileHeartbeat', beat) };
}

const step = (value: number): number => Math.sign(Math.trunc(Number(value) || 0));

/** Each request moves where a stick rests by one step. */
export const stickCentre = ({ device: { library, handle } }: Served<Library>): Ability => ({
  requests: {
    reqSetStickCenter: ({ side, payload: { x, y } }) =>
      centre(side === 'Right' ? 1 : 0).write(library, handle, Uint8Array.of(0, step(x), step(y))),
  },
});
