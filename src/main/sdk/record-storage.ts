import type { PlainRecord } from '#common/plain-data.ts';
import type { Slot } from '#common/store/devices.ts';
import type { PreparedChange, ProfileStorage } from '../drivers/profile-storage.ts';
import type { NativeDevice } from './arrivals.ts';
import { HeldRecords, type Reach, type Sections } from './held-records.ts';

export interface SlotPlan<Library> {
  /** What each slot has. */
  readonly slots: { readonly [Name in Slot]?: Sections<Library> };
  /** Where the library has to be told which slot is meant. */
  readonly reach?: (library: Library, slot: Slot) => Reach;
}

interface Listener {
  taken(): void;
  /** Hears what the controller holds instead. */
  refused(slot: Slot, held: PlainRecord): void;
}

/** Keeps profiles as the records that a controller of the native library holds. */
export class RecordStorage<Library> implements ProfileStorage {
  readonly #records = new Map<Slot, HeldRecords<Library>>();

  constructor(
    private readonly device: NativeDevice<Library>,
    private readonly plan: SlotPlan<Library>,
    private readonly listener: Listener,
  ) {}

  /** Without names, the whole profile. Rejects when the controller doesn't give all of it. */
  async read(slot: Slot, names = Object.keys(this.#sections(slot))): Promise<PlainRecord> {
    const profile: PlainRecord = {};
    for (const name of names) {
      const section = await this.#recordsOf(slot).read(this.#sections(slot)[name]!);
      if (section === null) throw new Error(`${name} of slot ${slot} can't be read`);
      profile[name] = section;
    }
    return profile;
  }

  prepare(slot: Slot, _profile: PlainRecord, changes: PlainRecord): PreparedChange {
    return this.#told(slot, this.#recordsOf(slot).prepare(this.#sections(slot), changes));
  }

  prepareCopy(from: Slot, to: Slot): PreparedChange {
    const sections = Object.entries(this.#sections(to)).filter(([name]) => name !== 'ProfileName');
    return this.#told(
      to,
      this.#recordsOf(to).prepareCopy(Object.fromEntries(sections), this.#recordsOf(from)),
    );
  }

  #told(slot: Slot, { held, send }: PreparedChange): PreparedChange {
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

  #sections(slot: Slot): Sections<Library> {
    return this.plan.slots[slot] ?? {};
  }

  #recordsOf(slot: Slot): HeldRecords<Library> {
    const { library, handle } = this.device;
    const known = this.#records.get(slot);
    const records = known ?? new HeldRecords(library, handle, this.plan.reach?.(library, slot));
    this.#records.set(slot, records);
    return records;
  }
}
