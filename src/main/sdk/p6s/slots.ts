import type { ProfileSlot } from '#common/records/profile.ts';
import { ActiveSlot } from '../../drivers/active-slot.ts';
import { log } from '../../support/log.ts';
import { Turns } from '../../support/turns.ts';
import type { NativeDevice } from '../arrivals.ts';
import type { Library } from '../build2/places.ts';
import type { Reach } from '../held-records.ts';
import { insist } from '../insist.ts';
import type { Ability, Served } from '../native-model.ts';

export const slotsP6S = [1, 2, 3, 4, 'Shift'] as const satisfies readonly ProfileSlot[];

const SWITCH = 252;
const [ASK, OPEN, SELECT] = [0, 1, 2];

/** What is read and written belongs to the slot that was selected last, so nothing may come between. */
const turns = new Turns();

/** Gives the slot that the controller names in its answer. */
const command = (library: Library, action: number, slot: ProfileSlot = 1): Promise<ProfileSlot | null> =>
  insist(async () => {
    const answer = await library.executeP6S([SWITCH, action], Uint8Array.of(slotsP6S.indexOf(slot)));
    return answer && (slotsP6S[answer[0]!] ?? null);
  });

export const reach =
  (library: Library, slot: ProfileSlot): Reach =>
  (task) =>
    turns.take(async () => {
      if ((await command(library, SELECT, slot)) === null) throw new Error(`Slot ${slot} can't be selected`);
      return task();
    });

const open = (library: Library, slot: ProfileSlot, isWished = () => true): Promise<boolean> =>
  turns.take(async () => isWished() && (await command(library, OPEN, slot)) === slot);

/** No controller begins on its Shift layer. */
export async function findOpenSlot({ library }: NativeDevice<Library>): Promise<ProfileSlot> {
  const slot = await turns.take(() => command(library, ASK));
  if (slot && slot !== 'Shift') return slot;
  log.warn('current P6S profile is Shift, forcibly switch to Profile1', slot);
  await open(library, 1);
  return 1;
}

/** By then, its input tells where the controller stands. In milliseconds. */
const REACTION = 50;

export function slotSwitching({ deviceId, device: { library }, editor }: Served<Library>): Ability {
  let told: ProfileSlot | undefined;
  const active = new ActiveSlot(deviceId, editor, (...wish) => {
    const switched = open(library, ...wish);
    // Meanwhile the player may have gone on to another one.
    void switched.then(() => setTimeout(follow, REACTION));
    return switched;
  });
  /** The Shift layer is also open while its key is held. */
  function follow(): void {
    if (told && told !== 'Shift' && told !== editor.slot) active.follow(told);
  }
  return {
    requests: {
      reqSwitchProfile: ({ profileIndex }) => active.choose(profileIndex),
      reqBackToLastProfile: () => active.goBack(),
      syncFromMasterProfile: () => active.copyToShift(),
    },
    follow({ slot }) {
      if (!slot) return;
      told = slotsP6S[slot - 1];
      follow();
    },
  };
}
