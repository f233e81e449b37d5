import type { PlainObject } from '#common/plain-data.ts';
import type { ProfileSlot, Slot } from '#common/records/profile.ts';
import type { Extent } from '#main/drivers/profile-storage.ts';
import type { Setting } from './settings.ts';

/** Creates the storage of a controller. `getId` isn't called before that controller is plugged in. */
export type StorageFactory = (getId: () => string) => ControllerStorage;

/**
 * How tests read and change what a simulated controller stores. An image contains everything that the controller has
 * for a slot.
 */
export interface ControllerStorage {
  readonly slots: readonly Slot[];
  /** The settings that can be changed. Some profiles lack some of them. */
  readonly settings: readonly Setting[];
  /** What each reset changes, by its name. It applies to the open slot, unless `slot` names another one. */
  readonly resets: Readonly<
    Record<string, { slot?: ProfileSlot; changes(profile: PlainObject): PlainObject }>
  >;
  /** The slots that the player can change on the controller at the moment. */
  slotsToChange(): readonly Slot[];
  readImage(slot: Slot): number[];
  /** Changes a part of an image, as if the player had changed a setting on the controller. */
  changeImage(slot: Slot, offset: number, bytes: readonly number[]): void;
  /** The lengths of an image's values, one after the other. A value is only ever replaced as a whole. */
  valueLengths(slot: Slot): readonly number[];
  toProfile(slot: Slot, image: readonly number[]): Promise<PlainObject>;
  /** Returns the image as it must be after these changes of the profile. */
  withChanges(slot: Slot, image: readonly number[], changes: PlainObject, extent?: Extent): Promise<number[]>;
}
