import type { PlainRecord } from '#common/plain-data.ts';
import type { ProfileSlot } from '#common/records/profile.ts';
import type { ImageSlot } from '#main/hid/protocol/protocol.ts';
import type { Setting } from './settings.ts';

/** For one controller, which is plugged in by the time that it is asked for. */
export type KeepingOf = (id: () => string) => Keeping;

/** How a kind of controller keeps what is set. An image is all that it has for a slot. */
export interface Keeping {
  readonly images: readonly ImageSlot[];
  /** What can be set. Some profiles lack some of it. */
  readonly settings: readonly Setting[];
  /** By their names: what they change in the open slot, or in the one that they are for. */
  readonly resets: Readonly<
    Record<string, { slot?: ProfileSlot; changes(profile: PlainRecord): PlainRecord }>
  >;
  /** Those that the player can set on the controller now. */
  settable(): readonly ImageSlot[];
  held(slot: ImageSlot): number[];
  /** The player sets a part of it on the controller. */
  set(slot: ImageSlot, offset: number, bytes: readonly number[]): void;
  /** The lengths of what is kept or replaced as one, one after the other. */
  parts(slot: ImageSlot): readonly number[];
  profileIn(slot: ImageSlot, image: readonly number[]): Promise<PlainRecord>;
  withChanges(slot: ImageSlot, image: readonly number[], changes: PlainRecord): Promise<number[]>;
}
