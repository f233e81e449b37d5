import type { ProfileSlot } from '#common/records/profile.ts';
import { hidTransport } from '../../devices/hid-transport.ts';
import { deviceEventEmitter } from '../../messages/event-channels.ts';
import { appStore } from '../../store/app-store.ts';
import { log } from '../../support/log.ts';
import { rawHidCommandBuilder as commands } from './commands.ts';
import type { ProfileEditor } from './profile-editor.ts';

/** Keeps one controller and the program in the same slot. */
export class ActiveSlot {
  /** The one before the last that the user chose. */
  #last: ProfileSlot = 1;

  constructor(
    private readonly path: string,
    private readonly editor: ProfileEditor,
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
      this.#command(1);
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
    this.#command(slot);
    this.#show(slot);
  }

  #command(slot: ProfileSlot): void {
    hidTransport.writeWithAck(this.path, commands.getSwitchProfileCommand(slot));
  }

  #show(profileIndex: ProfileSlot): void {
    appStore.dispatch('setDeviceProfileIndex', { deviceId: this.path, profileIndex });
    deviceEventEmitter.emit('reqSyncProfile');
  }
}
