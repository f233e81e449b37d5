import type { ProfileSlot } from '#common/records/profile.ts';
import type { PlainRecord } from '#common/plain-data.ts';
import type { PreparedChange, ProfileStorage } from '../drivers/profile-storage.ts';
import type { NativeDevice } from './arrivals.ts';
import { HeldRecords, type Reach, type Sections } from './held-records.ts';

export interface SlotPlan<Library> {
  /** What each slot has. */
  readonly slots: { readonly [Name in ProfileSlot]?: Sections<Library> };
  /** Where the library has to be told which slot is meant. */
  readonly reach?: (library: Library, slot: ProfileSlot) => Reach;
}

interface Listener {
  taken(): void;
  /** Hears what the controller holds instead. */
  refused(slot: ProfileSlot, held: PlainRecord): void;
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
  async read(slot: ProfileSlot, names = Object.keys(this.#sections(slot))): Promise<PlainRecord> {
    const [records, sections] = [this.#recordsOf(slot), this.#sections(slot)];
    for (const name of names)
      if ((await records.read(sections[name]!)) === null)
        throw new Error(`${name} of slot ${slot} can't be read`);
    // What was read first can have been edited since.
    return records.values(sections, names);
  }

  /** What this slot has and another one lacks. */
  sectionsBeyond(slot: ProfileSlot, other: ProfileSlot): string[] {
    return Object.keys(this.#sections(slot)).filter((name) => !(name in this.#sections(other)));
  }

  prepare(slot: ProfileSlot, changes: PlainRecord): PreparedChange {
    return this.#told(slot, this.#recordsOf(slot).prepare(this.#sections(slot), changes));
  }

  prepareCopy(from: ProfileSlot, to: ProfileSlot): PreparedChange {
    const sections = Object.entries(this.#sections(to)).filter(([name]) => name !== 'ProfileName');
    return this.#told(
      to,
      this.#recordsOf(to).prepareCopy(Object.fromEntries(sections), this.#recordsOf(from)),
    );
  }

  #told(slot: ProfileSlot, { held, send }: PreparedChange): PreparedChange {
    return {
      held,
      send: async () => {
        const isTaken = await send();
        if (isTaken) this.listener.taken();
        else
          this.listener.refused(slot, this.#recordsOf(slot).values(this.#sections(slot), Object.keys(held)));
        return isTaken;
      },
    };
  }

  #sections(slot: ProfileSlot): Sections<Library> {
    return this.plan.slots[slot] ?? {};
  }

  #recordsOf(slot: ProfileSlot): HeldRecords<Library> {
    const { library, handle } = this.device;
    const known = this.#records.get(slot);
    const records = known ?? new HeldRecords(library, handle, this.plan.reach?.(library, slot));
    this.#records.set(slot, records);
    return records;
  }
}
