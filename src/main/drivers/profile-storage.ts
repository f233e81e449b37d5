import type { Slot } from '#common/records/profile.ts';
import type { PlainRecord } from '#common/plain-data.ts';

/** A change that the controller can take. */
export interface PreparedChange {
  /** The sections of the profile that change, as the controller will hold them. */
  readonly held: PlainRecord;
  /** False when a part is left out, as the controller has not told what else belongs to it. */
  readonly isWhole: boolean;
  /** True once the controller has taken it. Otherwise the storage's driver tells what it holds instead. */
  send(): Promise<boolean>;
}

/**
 * What of a change counts. Of an edit, only what is new: the rest may be older than what the player has set on the
 * controller. Of a pasted profile all, whatever has been set there. A reset also leaves nothing that only reads the same.
 */
export type Extent = 'new' | 'all' | 'anew';

/** Where a driver keeps the profiles of its device: the one place where protocols differ. */
export interface ProfileStorage {
  /** Throws what the controller can't store, before anything is sent. */
  prepare(slot: Slot, changes: PlainRecord, extent: Extent): PreparedChange;
  /** Everything of another slot but its name, also what no page shows. */
  prepareCopy(from: Slot, to: Slot): PreparedChange;
}

/** By section, what its reset changes in a given profile. */
export type Resets<Profile> = Readonly<Record<string, (profile: Profile) => PlainRecord>>;
