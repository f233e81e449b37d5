import type { Slot } from '#common/records/profile.ts';
import type { PlainRecord } from '#common/plain-data.ts';

/** A change that the controller can store, and that has not been sent yet. */
export interface PreparedChange {
  /** The changed sections of the profile, as the controller will hold them. */
  readonly held: PlainRecord;
  /** False if a part was left out, as the controller has not reported the values that are stored together with it. */
  readonly isWhole: boolean;
  /** Resolves to true once the controller has accepted the change. If not, the driver shows what it holds instead. */
  send(): Promise<boolean>;
}

/**
 * Which of the given values are sent:
 * - `new`, for edits: only values that differ from the known ones. The others may be older than what the player has set
 *   on the controller meanwhile.
 * - `all`, for pasted profiles: all values, whatever the player has set on the controller.
 * - `reset`: all values, and what is stored with them is overwritten, too, even if no page shows it.
 */
export type Extent = 'new' | 'all' | 'reset';

/** Reads and writes the profiles of one controller. All differences between protocols are behind this interface. */
export interface ProfileStorage {
  /** Throws if the controller can't store the changes. Nothing has been sent then. */
  prepare(slot: Slot, changes: PlainRecord, extent: Extent): PreparedChange;
  /** Prepares to copy everything but the slot's name, even what no page shows. */
  prepareCopy(from: Slot, to: Slot): PreparedChange;
}

/** By section, a function that returns the changes which reset the given profile. */
export type Resets<Profile> = Readonly<Record<string, (profile: Profile) => PlainRecord>>;
