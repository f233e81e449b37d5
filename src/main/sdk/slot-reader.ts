import type { DeviceRecord } from '#common/records/device.ts';
import type { ProfileSlot } from '#common/records/profile.ts';
import { findDevice, profileFieldName } from '#common/store/devices.ts';
import { createBackoff } from '#common/times.ts';
import { resyncPages } from '../drivers/profile-editor.ts';
import { appStore } from '../store/app-store.ts';
import { FailureLog } from '../support/failure-log.ts';
import type { RecordStorage } from './record-storage.ts';

// All times are in milliseconds.
/** The pause before a silent controller is asked again. It doubles with each attempt. */
const FIRST_PAUSE = 1000;
const LONGEST_PAUSE = 10_000;
/** The longest pause between attempts to read missing records, which the controller may lack for good. */
const LONGEST_PAUSE_FOR_MISSING = 3_600_000;

/** Reads the open slot of a new controller first, and the other slots while the player already uses the program. */
export class SlotReader<Library> {
  readonly #unread: Set<ProfileSlot>;
  readonly #failures = new FailureLog();
  #isEnded = false;

  constructor(
    private readonly deviceId: string,
    private readonly storage: RecordStorage<Library>,
    slots: readonly ProfileSlot[],
  ) {
    this.#unread = new Set(slots);
  }

  /** Reads the open slot into `deviceRecord`, and marks the other slots in it as still loading. */
  async readOpenSlot(deviceRecord: DeviceRecord, openSlot: ProfileSlot): Promise<void> {
    if (openSlot !== 1) {
      // Settings of the whole controller are stored only in the first slot, and needed from the start.
      const commonSections = this.storage.sectionsIn(1, { butNotIn: openSlot });
      deviceRecord.profile1 = await this.storage.read(1, commonSections);
    }
    const openProfile = await this.storage.read(openSlot);
    Object.assign(deviceRecord, { [profileFieldName(openSlot)]: openProfile });
    deviceRecord.currentProfileIndex = openSlot;
    this.#unread.delete(openSlot);
    if (!this.#unread.size) return;
    const loadingSlots = Object.fromEntries([...this.#unread].map((slot) => [slot, true]));
    deviceRecord.profileLoadingState = { [openSlot]: false, ...loadingSlots };
  }

  /** Reads the other slots into the store, one by one. Retries until all of them are there. */
  async readRemainingSlots(): Promise<void> {
    const { deviceId } = this;
    let backOff = createBackoff(FIRST_PAUSE, LONGEST_PAUSE);
    for (let slot = this.#nextSlot(); slot && !this.#isEnded; slot = this.#nextSlot()) {
      try {
        const profile = await this.storage.read(slot);
        if (this.#isEnded) return;
        appStore.dispatch('setDeviceProfile', { deviceId, profileIndex: slot, profile });
        appStore.dispatch('updateDeviceProperties', { deviceId, profileLoadingState: { [slot]: false } });
        backOff = createBackoff(FIRST_PAUSE, LONGEST_PAUSE);
        this.#unread.delete(slot);
        // Pages show the new profiles by themselves, but some of their views hold copies, which must be renewed.
        if (!this.#unread.size) resyncPages();
      } catch (error) {
        if (this.#isEnded) return;
        this.#failures.logOnce(`slot ${slot}`, 'slot not read', deviceId, slot, error);
        await backOff();
      }
    }
  }

  /** Keeps asking for records that the controller didn't return. It may only have been too busy. */
  async readMissing(): Promise<void> {
    const backOff = createBackoff(FIRST_PAUSE, LONGEST_PAUSE_FOR_MISSING);
    let isComplete = false;
    while (!isComplete) {
      await backOff();
      if (this.#isEnded) return;
      isComplete = await this.storage.readMissing().catch(() => false);
    }
  }

  end(): void {
    this.#isEnded = true;
  }

  /** Returns the next slot to read: first the one that the player has opened. Undefined if all slots are read. */
  #nextSlot(): ProfileSlot | undefined {
    const openSlot = findDevice(appStore.state.AppModel, this.deviceId)?.currentProfileIndex;
    if (openSlot && this.#unread.has(openSlot)) return openSlot;
    const [firstUnread] = this.#unread;
    return firstUnread;
  }
}
