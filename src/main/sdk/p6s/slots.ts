import type { ProfileSlot } from '#common/records/profile.ts';
import { sleep } from '#common/times.ts';
import { ActiveSlot } from '../../drivers/active-slot.ts';
import { log } from '../../support/log.ts';
import type { NativeDevice } from '../arrivals.ts';
import type { Library } from '../build2/places.ts';
import type { Reach } from '../held-records.ts';
import { insist, storing } from '../insist.ts';
import type { Ability, Served } from '../native-model.ts';
import { turnsOf } from '../turns-of.ts';

export const slotsP6S = [1, 2, 3, 4, 'Shift'] as const satisfies readonly ProfileSlot[];

const SWITCH = 252;
const [ASK, OPEN, SELECT] = [0, 1, 2];

/** The answer tells the open slot, if that was the question. Null when the controller refuses. */
const run = (library: Library, action: number, slot: ProfileSlot = 1): Promise<Uint8Array | null> =>
  library.executeP6S([SWITCH, action], Uint8Array.of(slotsP6S.indexOf(slot)));

/** What is read and written belongs to the slot that was selected last, so nothing may come between. */
export const reach =
  (library: Library, slot: ProfileSlot): Reach =>
  (task) =>
    turnsOf(library).take(async () => {
      if (!(await insist(() => run(library, SELECT, slot), storing)))
        throw new Error(`Slot ${slot} can't be selected`);
      return task();
    });

/** Some only tell it with their input. No controller begins on its Shift layer. */
export const findOpenSlot = ({ library }: NativeDevice<Library>, reported = 1): Promise<ProfileSlot> =>
  turnsOf(library).take(async () => {
    const answer = await insist(() => run(library, ASK));
    const slot = slotsP6S[answer?.[0] ?? reported - 1] ?? 1;
    if (slot !== 'Shift') return slot;
    log.warn('current P6S profile is Shift, forcibly switch to Profile1');
    if (!(await insist(() => run(library, OPEN), storing)))
      throw new Error('The controller stays in its Shift layer');
    return 1;
  });

/** By then, its input has told where the controller stands. In milliseconds. */
const REACTION = 50;

export function slotSwitching({ deviceId, device: { library }, editor, commands }: Served<Library>): Ability {
  const active = new ActiveSlot(deviceId, editor, commands, {
    async open(slot, begin) {
      const answer = await turnsOf(library).take(() =>
        insist(async () => begin() && run(library, OPEN, slot), storing),
      );
      await sleep(REACTION);
      return !!answer;
    },
  });
  return {
    requests: active.requests,
    follow({ slot }) {
      const told = slot && slotsP6S[slot - 1];
      if (told) active.move(told);
    },
  };
}
