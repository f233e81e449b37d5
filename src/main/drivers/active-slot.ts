import type { ProfileSlot } from '#common/records/profile.ts';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { appStore } from '../store/app-store.ts';
import { log } from '../support/log.ts';
import type { ProfileEditor } from './profile-editor.ts';

/** Keeps one controller and the program in the same slot. */
export class ActiveSlot {
  /** The one before the last that the user chose. */
  #last: ProfileSlot = 1;

  constructor(
    private readonly deviceId: string,
    private readonly editor: ProfileEditor,
    private readonly switchController: (slot: ProfileSlot) => void,
  ) {}

  choose(slot: ProfileSlot): void {
    this.#last = this.editor.slot;
    this.#switchTo(slot);
  }

  goBack(): void {
    this.#switchTo(this.#master);
  }

  /** The program shows slots 1 to 4; a controller that stands elsewhere is brought back to the first. */
  follow(number: number): void {
    if (number > 4) {
      log.warn('forcibly switch to Profile1');
      this.switchController(1);
    }
    this.#show(number >= 1 && number <= 4 ? (number as ProfileSlot) : 1);
  }

  /** The Shift layer starts anew as the slot that the user came from. */
  async copyToShift(): Promise<void> {
    const slot = this.#master;
    const isDone = await this.editor.copy(slot, 'Shift');
    deviceEventEmitter.emit('reqSyncProfile');
    const title = { key: 'ProfileTitle', args: [String(slot)] };
    deviceEventEmitter.emit(
      'promptMsg',
      isDone ? { key: 'SyncFromMasterProfileSuccess', args: [title] } : 'SyncFromMasterProfileFailed',
    );
  }

  get #master(): ProfileSlot {
    return this.#last === 'Shift' ? 1 : this.#last;
  }

  #switchTo(slot: ProfileSlot): void {
    this.switchController(slot);
    this.#show(slot);
  }

  #show(profileIndex: ProfileSlot): void {
    appStore.dispatch('setDeviceProfileIndex', { deviceId: this.deviceId, profileIndex });
    deviceEventEmitter.emit('reqSyncProfile');
  }
}
