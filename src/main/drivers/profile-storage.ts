import type { Slot } from '#common/records/profile.ts';
import type { PlainObject } from '#common/plain-data.ts';

/** A change of a profile that can be sent to the controller. */
export interface PreparedChange {
  /** The changed sections, with the values that the controller will have. */
  readonly newValues: PlainObject;
  /** False if a value had to be left out, as the controller hasn't reported others that are stored together with it. */
  readonly isComplete: boolean;
  /** Resolves to true once the controller has accepted the change. If it refuses, the pages get the old values back. */
  send(): Promise<boolean>;
}

/**
 * Which values of a change are sent:
 * - `new`, for edits: values that differ from what the program knows. The player may have changed the others.
 * - `all`, for pasted profiles: all values.
 * - `reset`: all values, and also settings that no page shows, if they are stored in the same bytes.
 */
export type Extent = 'new' | 'all' | 'reset';

/** Stores the profiles of a controller. Each protocol does that in its own way. */
export interface ProfileStorage {
  /** Prepares a change of some sections. Throws if the controller can't store the new values. */
  prepare(slot: Slot, changes: PlainObject, extent: Extent): PreparedChange;
  /** Prepares the copy of a whole profile except its name, including settings that no page shows. */
  prepareCopy(from: Slot, to: Slot): PreparedChange;
}

/** The functions that reset parts of a profile, by the name of the part. Each returns the changes that are needed. */
export type Resets<Profile> = Readonly<Record<string, (profile: Profile) => PlainObject>>;
