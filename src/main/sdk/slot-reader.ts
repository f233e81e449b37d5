import type { DeviceRecord } from '#common/records/device.ts';
import type { ProfileSlot } from '#common/records/profile.ts';
import { findDevice, profileKey } from '#common/store/devices.ts';
import { growingPause } from '#common/times.ts';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { appStore } from '../store/app-store.ts';
import { FailureLog } from '../support/failure-log.ts';
import type { NativeModel } from './native-model.ts';
import type { RecordStorage } from './record-storage.ts';

// In milliseconds:
/** Before a controller that didn't answer is asked again. The pause doubles with each attempt. */
const FIRST_PAUSE = 1000;
const LONGEST_PAUSE = 10_000;
/** For missing records: the controller may not have them at all, so it's asked ever more rarely. */
const LONGEST_PAUSE_FOR_MISSING = 3_600_000;

/**
 * Reads the profiles of a newly connected controller: first the open slot, then the others while it's already in use.
 */
export class SlotReader<Library> {
  readonly #unread: Set<ProfileSlot>;
  readonly #failures = new FailureLog();
  #isEnded = false;

  constructor(
    private readonly deviceId: string,
    private readonly storage: RecordStorage<Library>,
    { slots }: Pick<NativeModel<Library>, 'slots'>,
  ) {
    const allSlots: readonly ProfileSlot[] = [1, 2, 3, 4, 'Shift'];
    this.#unread = new Set(allSlots.filter((slot) => slots[slot]));
  }

  /** Adds the profile of the open slot to the device's record. */
  async readOpen(record: DeviceRecord, open: ProfileSlot): Promise<void> {
    // Settings of the whole controller are kept with the first slot, and needed from the start.
    if (open !== 1) record.profile1 = await this.storage.read(1, this.storage.sectionsOnlyIn(1, open));
    Object.assign(record, { [profileKey(open)]: await this.storage.read(open) });
    record.currentProfileIndex = open;
    this.#unread.delete(open);
    if (!this.#unread.size) return;
    const isLoading = [...this.#unread].map((slot) => [slot, true] as const);
    record.profileLoadingState = { [open]: false, ...Object.fromEntries(isLoading) };
  }

  /** Reads the other slots into the store, and retries until it has them all. */
  async readOthers(): Promise<void> {
    const { deviceId } = this;
    let pause = growingPause(FIRST_PAUSE, LONGEST_PAUSE);
    for (let slot = this.#nextSlot(); slot && !this.#isEnded; slot = this.#nextSlot()) {
      try {
        const profile = await this.storage.read(slot);
        if (this.#isEnded) return;
        appStore.dispatch('setDeviceProfile', { deviceId, profileIndex: slot, profile });
        appStore.dispatch('updateDeviceProperties', { deviceId, profileLoadingState: { [slot]: false } });
        pause = growingPause(FIRST_PAUSE, LONGEST_PAUSE);
        this.#unread.delete(slot);
        if (!this.#unread.size) deviceEventEmitter.emit('reqSyncProfile');
      } catch (error) {
        if (this.#isEnded) return;
        this.#failures.tell(`slot ${slot}`, 'slot not read', deviceId, slot, error);
        await pause();
      }
    }
  }

  /** Keeps asking for records that the controller didn't return: it may only have been too busy. */
  async readMissing(): Promise<void> {
    const pause = growingPause(FIRST_PAUSE, LONGEST_PAUSE_FOR_MISSING);
    do await pause();
    while (!this.#isEnded && !(await this.storage.readMissing().catch(() => false)));
  }

  end(): void {
    this.#isEnded = true;
  }

  /** The open slot comes first, if it's still unread: the player can have opened another one meanwhile. */
  #nextSlot(): ProfileSlot | undefined {
    const open = findDevice(appStore.state.AppModel, this.deviceId)?.currentProfileIndex;
    return open && this.#unread.has(open) ? open : [...this.#unread][0];
  }
}
