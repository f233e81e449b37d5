import type { ProfileSlot } from '#common/records/profile.ts';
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

const open = (library: Library, slot: ProfileSlot, isWished = () => true): Promise<boolean> =>
  turnsOf(library).take(async () => {
    const answer = await insist(async () => isWished() && run(library, OPEN, slot), storing);
    return !!answer;
  });

/** Some only tell it with their input. No controller begins on its Shift layer. */
export async function findOpenSlot({ library }: NativeDevice<Library>, reported = 1): Promise<ProfileSlot> {
  const answer = await turnsOf(library).take(() => insist(() => run(library, ASK)));
  const slot = slotsP6S[answer?.[0] ?? reported - 1] ?? 1;
  if (slot !== 'Shift') return slot;
  log.warn('current P6S profile is Shift, forcibly switch to Profile1');
  if (!(await open(library, 1))) throw new Error('The controller stays in its Shift layer');
  return 1;
}

/** By then, its input tells where the controller stands. In milliseconds. */
const REACTION = 50;

export function slotSwitching({ deviceId, device, editor, commands }: Served<Library>): Ability {
  let told: ProfileSlot | undefined;
  /** The last one besides the Shift layer, to which that leads back. */
  let master: ProfileSlot | undefined;
  /** The input tells of it, too. */
  let ownSwitch: ProfileSlot | undefined;
  /** The page has asked for the Shift layer. Left there, the controller would be in it in every game. */
  let isInShift = false;
  /** A slow answer can come after the player has left that layer again. */
  let hasLeftShift = false;
  const active = new ActiveSlot(deviceId, editor, async (slot, isWished) => {
    let isThere = false;
    await commands.tell('slot', async () => {
      isThere = await open(device.library, slot, () => {
        if (isWished()) [ownSwitch, hasLeftShift] = [slot, false];
        return isWished();
      });
      const isLeaving = isInShift && slot !== 'Shift';
      // Without an answer, the input tells.
      if (slot === 'Shift') isInShift = isThere ? !hasLeftShift : told === 'Shift';
      else if (isThere) isInShift = false;
      return isThere || !isWished() || !isLeaving;
    });
    // Meanwhile the player may have gone on to another one.
    setTimeout(follow, REACTION);
    return isThere;
  });
  function follow(): void {
    if (!told || told === editor.slot || !editor.record) return;
    if (told !== 'Shift') return active.follow(told);
    // It is also open while its key is held.
    if (isInShift) void active.choose(editor.slot);
  }
  return {
    requests: {
      reqSwitchProfile: ({ profileIndex }) => active.choose(profileIndex),
      reqBackToLastProfile: () => active.goBack(),
      syncFromMasterProfile: () => active.copyToShift(),
    },
    follow({ slot }) {
      if (!slot) return;
      hasLeftShift ||= told === 'Shift';
      told = slotsP6S[slot - 1];
      // What was wished for on the page, but has not been done yet, is older.
      if (told !== ownSwitch && told !== 'Shift' && told !== master) active.yield();
      if (told !== 'Shift') [master, isInShift] = [told, false];
      ownSwitch = undefined;
      follow();
    },
  };
}
