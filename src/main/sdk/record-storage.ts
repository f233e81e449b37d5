import type { ProfileSlot } from '#common/records/profile.ts';
import type { PlainRecord } from '#common/plain-data.ts';
import type { Extent, PreparedChange, ProfileStorage } from '../drivers/profile-storage.ts';
import { log } from '../support/log.ts';
import type { NativeDevice } from './arrivals.ts';
import { HeldRecords, type Reach } from './held-records.ts';
import type { Sections } from './steps.ts';

export type ChangedSections = readonly (readonly [ProfileSlot, readonly string[]])[];

export interface SlotPlan<Library> {
  /** What each slot has. */
  readonly slots: { readonly [Name in ProfileSlot]?: Sections<Library> };
  /** Where the library has to be told which slot is meant. */
  readonly reach?: (library: Library, slot: ProfileSlot) => Reach;
}

interface Listener {
  taken(): void;
  /** Hears what the controller holds, as the player has changed it there, or as it has not taken a change or told it late. */
  holds(slot: ProfileSlot, held: PlainRecord, isSetThere: boolean): void;
}

/** Keeps profiles as the records that a controller of the native library holds. */
export class RecordStorage<Library> implements ProfileStorage {
  readonly #records = new Map<ProfileSlot, HeldRecords<Library>>();

  constructor(
    private readonly device: NativeDevice<Library>,
    private readonly plan: SlotPlan<Library>,
    private readonly listener: Listener,
  ) {}

  /** Without names, the whole profile. Rejects when the controller doesn't give all of it. */
  read(slot: ProfileSlot, names?: string[]): Promise<PlainRecord> {
    return this.#recordsOf(slot).read(names);
  }

  /** Asks once more for what the controller has not given. True when it has given all. */
  async seek(): Promise<boolean> {
    let isWhole = true;
    for (const records of this.#records.values()) isWhole = (await records.seek()) && isWhole;
    return isWhole;
  }

  /** The player has changed them on the controller. */
  doubt(changed: ChangedSections): void {
    for (const [slot, names] of changed) this.#recordsOf(slot).doubt(names);
  }

  /** What this slot has and another one lacks. */
  sectionsBeyond(slot: ProfileSlot, other: ProfileSlot): string[] {
    return Object.keys(this.#sections(slot)).filter((name) => !(name in this.#sections(other)));
  }

  prepare(slot: ProfileSlot, changes: PlainRecord, extent: Extent): PreparedChange {
    return this.#told(slot, this.#recordsOf(slot).prepare(changes, extent));
  }

  prepareCopy(from: ProfileSlot, to: ProfileSlot): PreparedChange {
    const names = Object.keys(this.#sections(to)).filter((name) => name !== 'ProfileName');
    return this.#told(to, this.#recordsOf(to).prepareCopy(names, this.#recordsOf(from)));
  }

  settled(): Promise<unknown> {
    return Promise.all([...this.#records.values()].map((records) => records.settled()));
  }

  #told(slot: ProfileSlot, change: PreparedChange): PreparedChange {
    const { held, send } = change;
    return {
      ...change,
      send: async () => {
        const isTaken = await send();
        // Of one that was refused, a part can have arrived.
        this.listener.taken();
        if (isTaken) return true;
        const names = Object.keys(held);
        await this.read(slot, names).catch((error) => log.warn('records not read again', slot, error));
        this.listener.holds(slot, this.#recordsOf(slot).values(names), false);
        return false;
      },
    };
  }

  #sections(slot: ProfileSlot): Sections<Library> {
    return this.plan.slots[slot] ?? {};
  }

  #recordsOf(slot: ProfileSlot): HeldRecords<Library> {
    const known = this.#records.get(slot);
    if (known) return known;
    const reach = this.plan.reach?.(this.device.library, slot);
    const records: HeldRecords<Library> = new HeldRecords(
      this.device,
      this.#sections(slot),
      reach,
      (names, isSetThere) => this.listener.holds(slot, records.values(names), isSetThere),
    );
    this.#records.set(slot, records);
    return records;
  }
}
