import type { DeviceRecord } from '#common/records/device.ts';
import type { ProfileSlot } from '#common/records/profile.ts';
import { findDevice, profileKey } from '#common/store/devices.ts';
import { growingPause } from '#common/times.ts';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { appStore } from '../store/app-store.ts';
import { FailureLog } from '../support/failure-log.ts';
import type { NativeModel } from './native-model.ts';
import type { RecordStorage } from './record-storage.ts';

/** So long a controller that doesn't answer is left in peace, in milliseconds. */
const FIRST_PAUSE = 1000;
const LONGEST_PAUSE = 10_000;
/** What it has not given may be something that it lacks. */
const LONGEST_REST = 3_600_000;

/** Reads the open slot of one controller first, and the others while it can already be used. */
export class SlotReader<Library> {
  readonly #unread: Set<ProfileSlot>;
  readonly #failures = new FailureLog();
  #isEnded = false;

  constructor(
    private readonly deviceId: string,
    private readonly storage: RecordStorage<Library>,
    { slots }: Pick<NativeModel<Library>, 'slots'>,
  ) {
    const all: readonly ProfileSlot[] = [1, 2, 3, 4, 'Shift'];
    this.#unread = new Set(all.filter((slot) => slots[slot]));
  }

  async readOpen(record: DeviceRecord, open: ProfileSlot): Promise<void> {
    // What is the whole controller's is kept with the first slot.
    if (open !== 1) record.profile1 = await this.storage.read(1, this.storage.sectionsBeyond(1, open));
    Object.assign(record, { [profileKey(open)]: await this.storage.read(open) });
    record.currentProfileIndex = open;
    this.#unread.delete(open);
    if (!this.#unread.size) return;
    const isUnread = [...this.#unread].map((slot) => [slot, true] as const);
    record.profileLoadingState = { [open]: false, ...Object.fromEntries(isUnread) };
  }

  async readOthers(): Promise<void> {
    const { deviceId } = this;
    let pause = growingPause(FIRST_PAUSE, LONGEST_PAUSE);
    for (let slot = this.#next(); slot && !this.#isEnded; slot = this.#next()) {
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

  /** A controller can have been too busy to give all of it. */
  async readRest(): Promise<void> {
    const pause = growingPause(FIRST_PAUSE, LONGEST_REST);
    do await pause();
    while (!this.#isEnded && !(await this.storage.seek().catch(() => false)));
  }

  end(): void {
    this.#isEnded = true;
  }

  /** The player can have gone to another one meanwhile. */
  #next(): ProfileSlot | undefined {
    const open = findDevice(appStore.state.AppModel, this.deviceId)?.currentProfileIndex;
    return open && this.#unread.has(open) ? open : [...this.#unread][0];
  }
}
