import type { ProfileSlot } from '#common/records/profile.ts';
import { sleep } from '#common/times.ts';
import { ActiveSlot } from '../../drivers/active-slot.ts';
import { log } from '../../support/log.ts';
import type { Library } from '../build2/stored-records.ts';
import type { NativeDevice } from '../connections.ts';
import { exclusiveTurns } from '../exclusive-turns.ts';
import type { Ability, AbilityContext } from '../native-model.ts';
import { forWriting, retry } from '../retry.ts';
import type { RunInSlot } from '../slot-records.ts';

/** In the order of the controller's slot numbers, which begin with 0. */
export const slotsP6S = [1, 2, 3, 4, 'Shift'] as const satisfies readonly ProfileSlot[];

const SLOT_COMMAND = 252;
/**
 * The command's actions: read the open slot, open a slot as the player would do on the controller, or only select the
 * slot whose records are read and written.
 */
const [READ_OPEN, OPEN, SELECT] = [0, 1, 2];

/** Resolves to null if the controller refuses. The answer to `READ_OPEN` begins with the number of the open slot. */
const runSlotCommand = (
  library: Library,
  action: number,
  slot: ProfileSlot = 1,
): Promise<Uint8Array | null> =>
  library.executeP6S([SLOT_COMMAND, action], Uint8Array.of(slotsP6S.indexOf(slot)));

/** Selects a slot and runs a task in it. No other task can select another slot meanwhile. */
export const runInSlot =
  (library: Library, slot: ProfileSlot): RunInSlot =>
  (task) =>
    exclusiveTurns(library).take(async () => {
      if (!(await retry(() => runSlotCommand(library, SELECT, slot), forWriting)))
        throw new Error(`Slot ${slot} can't be selected`);
      return task();
    });

/**
 * Some controllers don't answer which slot is open, and only report it with their input. From the Shift layer, the
 * controller goes to slot 1, as the pages can't begin with that layer.
 */
export const findOpenSlot = ({ library }: NativeDevice<Library>, reported = 1): Promise<ProfileSlot> =>
  exclusiveTurns(library).take(async () => {
    const answer = await retry(() => runSlotCommand(library, READ_OPEN));
    const slot = slotsP6S[answer?.[0] ?? reported - 1] ?? 1;
    if (slot !== 'Shift') return slot;
    log.warn('current P6S profile is Shift, forcibly switch to Profile1');
    if (!(await retry(() => runSlotCommand(library, OPEN), forWriting)))
      throw new Error('The controller stays in its Shift layer');
    return 1;
  });

/** Within this time, the controller reports the newly opened slot with its input. In milliseconds. */
const REACTION_TIME = 50;

/** Keeps the controller and the pages in the same slot. */
export function slotSwitching({
  deviceId,
  device: { library },
  editor,
  commands,
}: AbilityContext<Library>): Ability {
  const activeSlot = new ActiveSlot(deviceId, editor, commands, {
    async open(slot, begin) {
      const answer = await exclusiveTurns(library).take(() =>
        retry(async () => begin() && runSlotCommand(library, OPEN, slot), forWriting),
      );
      await sleep(REACTION_TIME);
      return !!answer;
    },
  });
  return {
    requests: activeSlot.requests,
    onReportedChange({ slot }) {
      const openSlot = slot && slotsP6S[slot - 1];
      if (openSlot) activeSlot.followSwitch(openSlot);
    },
  };
}
