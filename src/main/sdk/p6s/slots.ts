import type { ProfileSlot } from '#common/records/profile.ts';
import { sleep } from '#common/times.ts';
import { ActiveSlot } from '../../drivers/active-slot.ts';
import { log } from '../../support/log.ts';
import type { Library } from '../build2/stored-records.ts';
import type { NativeDevice } from '../connections.ts';
import { controllerQueue } from '../controller-queue.ts';
import type { Ability, AbilityContext } from '../native-model.ts';
import { patientRetries, retry, TRY_AGAIN } from '../retry.ts';
import type { RunInSlot } from '../slot-records.ts';

/** The index of each slot is the controller's number for it. */
export const slotsP6S = [1, 2, 3, 4, 'Shift'] as const satisfies readonly ProfileSlot[];

/** The command for slots. Its action is one of the three below. */
const SLOT_COMMAND = 252;
const READ_OPEN = 0;
/** Opens a slot, as the player can also do on the controller. */
const OPEN = 1;
/** Selects the slot whose records are read and written from now on. The open slot stays the same. */
const SELECT = 2;

/** Runs one of the three actions for a slot. Resolves to null if the controller refuses. */
function runSlotCommand(library: Library, action: number, slot: ProfileSlot): Promise<Uint8Array | null> {
  const slotIndex = slotsP6S.indexOf(slot);
  return library.executeP6S([SLOT_COMMAND, action], Uint8Array.of(slotIndex));
}

/** Asks the controller for its open slot. Resolves to undefined if it doesn't answer. */
async function readOpenSlot(library: Library): Promise<ProfileSlot | undefined> {
  // For this action, the input is always 0, which is the index of slot 1.
  const placeholder = 1;
  const answer = await retry(() => runSlotCommand(library, READ_OPEN, placeholder));
  return answer ? slotsP6S[answer[0]!] : undefined;
}

/** Returns a function that selects the slot, and then runs a task. Until the task has ended, all others wait. */
export function runInSlot(library: Library, slot: ProfileSlot): RunInSlot {
  return (task) =>
    controllerQueue(library).run(async () => {
      const isSelected = await retry(() => runSlotCommand(library, SELECT, slot), patientRetries);
      if (!isSelected) throw new Error(`Slot ${slot} can't be selected`);
      return task();
    });
}

/**
 * Returns the open slot. If that is the Shift layer, first opens slot 1. If the controller doesn't answer,
 * `reportedSlot` counts as open.
 */
export function leaveShiftLayer(
  { library }: NativeDevice<Library>,
  reportedSlot: ProfileSlot = 1,
): Promise<ProfileSlot> {
  return controllerQueue(library).run(async () => {
    const openSlot = (await readOpenSlot(library)) ?? reportedSlot;
    if (openSlot !== 'Shift') return openSlot;
    log.warn('current P6S profile is Shift, forcibly switch to Profile1');
    const isOpen = await retry(() => runSlotCommand(library, OPEN, 1), patientRetries);
    if (!isOpen) throw new Error('The controller stays in its Shift layer');
    return 1;
  });
}

/** For so many milliseconds after a switch, input reports can still tell the old slot. */
const REACTION_TIME = 50;

/** Keeps the controller and the pages in the same slot. The player can change it on either. */
export function slotSwitching({
  deviceId,
  device: { library },
  editor,
  commands,
}: AbilityContext<Library>): Ability {
  const activeSlot = new ActiveSlot(deviceId, editor, commands, {
    /** Resolves to whether the slot is open. `beginTry` returns false if another slot is wanted now. */
    async openSlot(slot, beginTry) {
      const tryToOpen = async (): Promise<'open' | 'not wanted' | typeof TRY_AGAIN> => {
        if (!beginTry()) return 'not wanted';
        const answer = await runSlotCommand(library, OPEN, slot);
        return answer ? 'open' : TRY_AGAIN;
      };
      const result = await controllerQueue(library).run(() => retry(tryToOpen, patientRetries));
      // Waits until the reports tell the new slot. An older report would count as a switch back to the old slot.
      await sleep(REACTION_TIME);
      return result === 'open';
    },
  });
  return {
    requests: activeSlot.requestHandlers,
    onReportedChange({ slot }) {
      if (slot) activeSlot.followSwitch(slot);
    },
  };
}
