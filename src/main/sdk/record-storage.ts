import type { ProfileSlot } from '#common/records/profile.ts';
import type { PlainObject } from '#common/plain-data.ts';
import type { Extent, PreparedChange, ProfileStorage } from '../drivers/profile-storage.ts';
import { log } from '../support/log.ts';
import type { NativeDevice } from './connections.ts';
import type { Sections } from './edits.ts';
import { SlotRecords, type RunInSlot } from './slot-records.ts';

/** The names of sections that have changed, by slot. */
export type ChangedSections = readonly (readonly [ProfileSlot, readonly string[]])[];

export interface SlotLayout<Library> {
  readonly slots: { readonly [Name in ProfileSlot]?: Sections<Library> };
  /**
   * Returns a function that runs tasks with the slot selected. Only for models that must select a slot before its
   * records are read or written.
   */
  readonly runInSlot?: (library: Library, slot: ProfileSlot) => RunInSlot;
}

export function slotsOf({ slots }: SlotLayout<never>): ProfileSlot[] {
  const profileSlots: readonly ProfileSlot[] = [1, 2, 3, 4, 'Shift'];
  return profileSlots.filter((slot) => slots[slot]);
}

interface Listener {
  /** Called after each edit, also after a failed one: the controller may have stored some of its records. */
  onSendEnd(): void;
  /**
   * Called with values that the pages may lack. `isPlayerChange` is false after a failed edit, and when the controller
   * returns a missing record at last.
   */
  onNewValues(slot: ProfileSlot, values: PlainObject, isPlayerChange: boolean): void;
}

/** Reads and edits the profiles of a controller that stores them as records of the native library. */
export class RecordStorage<Library> implements ProfileStorage {
  readonly #recordsBySlot = new Map<ProfileSlot, SlotRecords<Library>>();

  constructor(
    private readonly device: NativeDevice<Library>,
    private readonly layout: SlotLayout<Library>,
    private readonly listener: Listener,
  ) {}

  /** Returns the values of sections, by default of all. Rejects if the controller doesn't return a required record. */
  read(slot: ProfileSlot, sectionNames?: string[]): Promise<PlainObject> {
    return this.#recordsOf(slot).read(sectionNames);
  }

  /** Asks for all missing records again. Resolves to true if none is missing any more. */
  async readMissing(): Promise<boolean> {
    let isComplete = true;
    for (const slotRecords of this.#recordsBySlot.values()) {
      const isSlotComplete = await slotRecords.readMissing();
      if (!isSlotComplete) isComplete = false;
    }
    return isComplete;
  }

  /** Call when the player may have changed these sections on the controller. */
  markStale(changed: ChangedSections): void {
    for (const [slot, sectionNames] of changed) this.#recordsOf(slot).markStale(sectionNames);
  }

  sectionsIn(slot: ProfileSlot, { butNotIn: otherSlot }: { butNotIn: ProfileSlot }): string[] {
    return Object.keys(this.#sectionsOf(slot)).filter((name) => !(name in this.#sectionsOf(otherSlot)));
  }

  prepare(slot: ProfileSlot, changes: PlainObject, extent: Extent): PreparedChange {
    return this.#withNotices(slot, this.#recordsOf(slot).prepare(changes, extent));
  }

  prepareCopy(from: ProfileSlot, to: ProfileSlot): PreparedChange {
    const sectionNames = Object.keys(this.#sectionsOf(to)).filter((name) => name !== 'ProfileName');
    const copy = this.#recordsOf(to).prepareCopy(sectionNames, this.#recordsOf(from));
    return this.#withNotices(to, copy);
  }

  /** Resolves when no edit is pending any more. */
  settled(): Promise<unknown> {
    return Promise.all([...this.#recordsBySlot.values()].map((slotRecords) => slotRecords.settled()));
  }

  /** Returns the change with a `send` that also notifies the listener at its end. */
  #withNotices(slot: ProfileSlot, change: PreparedChange): PreparedChange {
    return {
      ...change,
      send: async () => {
        const isStored = await change.send();
        this.listener.onSendEnd();
        // The pages already show the new values. After a failure, they need the stored ones back.
        if (!isStored) await this.#showStoredValues(slot, Object.keys(change.newValues));
        return isStored;
      },
    };
  }

  async #showStoredValues(slot: ProfileSlot, sectionNames: string[]): Promise<void> {
    await this.read(slot, sectionNames).catch((error) => log.warn('records not read again', slot, error));
    const storedValues = this.#recordsOf(slot).valuesOf(sectionNames);
    const isPlayerChange = false;
    this.listener.onNewValues(slot, storedValues, isPlayerChange);
  }

  #sectionsOf(slot: ProfileSlot): Sections<Library> {
    return this.layout.slots[slot] ?? {};
  }

  /** Returns the object with the slot's records, which is created when it's needed for the first time. */
  #recordsOf(slot: ProfileSlot): SlotRecords<Library> {
    const existingRecords = this.#recordsBySlot.get(slot);
    if (existingRecords) return existingRecords;
    const runInSlot = this.layout.runInSlot?.(this.device.library, slot);
    const slotRecords: SlotRecords<Library> = new SlotRecords(
      this.device,
      this.#sectionsOf(slot),
      runInSlot,
      (sectionNames, isPlayerChange) =>
        this.listener.onNewValues(slot, slotRecords.valuesOf(sectionNames), isPlayerChange),
    );
    this.#recordsBySlot.set(slot, slotRecords);
    return slotRecords;
  }
}
