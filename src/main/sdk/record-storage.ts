import type { ProfileSlot } from '#common/records/profile.ts';
import type { PlainRecord } from '#common/plain-data.ts';
import type { Extent, PreparedChange, ProfileStorage } from '../drivers/profile-storage.ts';
import { log } from '../support/log.ts';
import type { NativeDevice } from './connections.ts';
import type { Sections } from './edits.ts';
import { SlotRecords, type RunInSlot } from './slot-records.ts';

/** The names of sections that have changed, by slot. */
export type ChangedSections = readonly (readonly [ProfileSlot, readonly string[]])[];

/** The slots of a model, and what each of them stores. */
export interface SlotLayout<Library> {
  readonly slots: { readonly [Name in ProfileSlot]?: Sections<Library> };
  /** For models where a slot must be selected before its records are read or written. */
  readonly runInSlot?: (library: Library, slot: ProfileSlot) => RunInSlot;
}

interface Listener {
  /** Records were written, or some of them if the edit failed. */
  onWritten(): void;
  /**
   * The controller stores other values than expected: the player has changed them there, an edit has failed, or the
   * controller has returned a missing record at last. `isPlayerChange` is true for the first.
   */
  onNewValues(slot: ProfileSlot, values: PlainRecord, isPlayerChange: boolean): void;
}

/** Reads and edits the profiles of a controller that stores them as records of the native library. */
export class RecordStorage<Library> implements ProfileStorage {
  readonly #recordsBySlot = new Map<ProfileSlot, SlotRecords<Library>>();

  constructor(
    private readonly device: NativeDevice<Library>,
    private readonly layout: SlotLayout<Library>,
    private readonly listener: Listener,
  ) {}

  /** Without names, reads the whole profile. Rejects if the controller doesn't return a record that it can't lack. */
  read(slot: ProfileSlot, names?: string[]): Promise<PlainRecord> {
    return this.#recordsOf(slot).read(names);
  }

  /** Asks once more for each record that the controller didn't return. Resolves to true if none is missing any more. */
  async readMissing(): Promise<boolean> {
    let isComplete = true;
    for (const records of this.#recordsBySlot.values())
      isComplete = (await records.readMissing()) && isComplete;
    return isComplete;
  }

  /** The player may have changed these sections on the controller. */
  markStale(changed: ChangedSections): void {
    for (const [slot, names] of changed) this.#recordsOf(slot).markStale(names);
  }

  /** The names of the sections that one slot has and another one lacks. */
  sectionsOnlyIn(slot: ProfileSlot, other: ProfileSlot): string[] {
    return Object.keys(this.#sectionsOf(slot)).filter((name) => !(name in this.#sectionsOf(other)));
  }

  prepare(slot: ProfileSlot, changes: PlainRecord, extent: Extent): PreparedChange {
    return this.#withReports(slot, this.#recordsOf(slot).prepare(changes, extent));
  }

  prepareCopy(from: ProfileSlot, to: ProfileSlot): PreparedChange {
    const names = Object.keys(this.#sectionsOf(to)).filter((name) => name !== 'ProfileName');
    return this.#withReports(to, this.#recordsOf(to).prepareCopy(names, this.#recordsOf(from)));
  }

  /** Resolves when no edit is pending any more. */
  settled(): Promise<unknown> {
    return Promise.all([...this.#recordsBySlot.values()].map((records) => records.settled()));
  }

  /** The same change, which also reports to the listener what has become of it. */
  #withReports(slot: ProfileSlot, change: PreparedChange): PreparedChange {
    const { held, send } = change;
    return {
      ...change,
      send: async () => {
        const isStored = await send();
        this.listener.onWritten();
        if (isStored) return true;
        const names = Object.keys(held);
        await this.read(slot, names).catch((error) => log.warn('records not read again', slot, error));
        this.listener.onNewValues(slot, this.#recordsOf(slot).valuesOf(names), false);
        return false;
      },
    };
  }

  #sectionsOf(slot: ProfileSlot): Sections<Library> {
    return this.layout.slots[slot] ?? {};
  }

  #recordsOf(slot: ProfileSlot): SlotRecords<Library> {
    const known = this.#recordsBySlot.get(slot);
    if (known) return known;
    const runInSlot = this.layout.runInSlot?.(this.device.library, slot);
    const records: SlotRecords<Library> = new SlotRecords(
      this.device,
      this.#sectionsOf(slot),
      runInSlot,
      (names, isPlayerChange) => this.listener.onNewValues(slot, records.valuesOf(names), isPlayerChange),
    );
    this.#recordsBySlot.set(slot, records);
    return records;
  }
}
