import type { PlainRecord } from '#common/plain-data.ts';
import type { ProfileSlot, Slot } from '#common/records/profile.ts';
import type { Extent } from '#main/drivers/profile-storage.ts';
import type { Setting } from './settings.ts';

/** For one controller, which is plugged in by the time that it is asked for. */
export type KeepingOf = (id: () => string) => Keeping;

/** How a kind of controller keeps what is set. An image is all that it has for a slot. */
export interface Keeping {
  readonly images: readonly Slot[];
  /** What can be set. Some profiles lack some of it. */
  readonly settings: readonly Setting[];
  /** By their names: what they change in the open slot, or in the one that they are for. */
  readonly resets: Readonly<
    Record<string, { slot?: ProfileSlot; changes(profile: PlainRecord): PlainRecord }>
  >;
  /** Those that the player can set on the controller now. */
  settable(): readonly Slot[];
  held(slot: Slot): number[];
  /** The player sets a part of it on the controller. */
  set(slot: Slot, offset: number, bytes: readonly number[]): void;
  /** The lengths of what is kept or replaced as one, one after the other. */
  parts(slot: Slot): readonly number[];
  profileIn(slot: Slot, image: readonly number[]): Promise<PlainRecord>;
  withChanges(slot: Slot, image: readonly number[], changes: PlainRecord, extent?: Extent): Promise<number[]>;
}
