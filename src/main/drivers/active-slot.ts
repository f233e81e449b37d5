import type { ProfileSlot } from '#common/records/profile.ts';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { appStore } from '../store/app-store.ts';
import { log } from '../support/log.ts';
import type { ProfileEditor } from './profile-editor.ts';

/** Its number, where the other slots have theirs. */
const SHIFT = 5;

/** Keeps one controller and the program in the same slot. */
export class ActiveSlot {
  /** From which the player came to the Shift layer. */
  #last: ProfileSlot = 1;
  /** It is open for the page, and the player has not gone on since. */
  #isInShift = false;
  /** Where the controller stands, as far as it is known. */
  #open: ProfileSlot = 1;
  /** Where it is to go. */
  #wish: { slot: ProfileSlot } | undefined;
  /** The player has switched on the controller, which has not told yet to which slot. */
  #isUnknown = false;
  #arrival: Promise<boolean> | undefined;

  constructor(
    private readonly deviceId: string,
    private readonly editor: ProfileEditor,
    /** True once the controller stands there. Gives up when that is no longer wished. */
    private readonly switchController: (slot: ProfileSlot, isWished: () => boolean) => Promise<boolean>,
  ) {}

  /** True once the controller stands there. */
  choose(slot: ProfileSlot): Promise<boolean> {
    if (this.editor.slot !== 'Shift') this.#last = this.editor.slot;
    if (slot !== 'Shift') this.#isUnknown = false;
    return (this.#arrival = this.#switchTo(slot));
  }

  /** From the Shift layer. */
  async goBack(): Promise<boolean> {
    if (!this.#isInShift) return true;
    if (!this.#isUnknown) return this.#switchTo(this.#last);
    // The controller still stands where the player wants it, and is about to tell.
    this.yield(true);
    this.#show(this.#last);
    return true;
  }

  /** The player has switched on the controller, later than here. While it is unknown where to, `follow` has to come. */
  yield(isUnknown = false): void {
    this.#wish = undefined;
    this.#isInShift = false;
    this.#isUnknown = isUnknown;
  }

  /** Before that is known, it can't go to the Shift layer: nobody could tell the way back. */
  get isUnknown(): boolean {
    return this.#isUnknown;
  }

  /** The program shows slots 1 to 4; a controller that went elsewhere by itself is brought back to the first. */
  follow(number: number): void {
    const wasUnknown = this.#isUnknown;
    this.#isUnknown = false;
    if (number === SHIFT && this.#open === 'Shift') return void (this.#isInShift = true);
    this.#open = number >= 1 && number <= 4 ? (number as ProfileSlot) : 1;
    if (wasUnknown) this.#last = this.#open;
    if (this.#wish) return;
    if (number <= 4) return this.#show(this.#open);
    log.warn('forcibly switch to Profile1');
    void this.#switchTo(1);
  }

  /** The Shift layer starts anew as the slot that the user came from. */
  async copyToShift(): Promise<void> {
    if (this.#isUnknown) await this.#arrival;
    const slot = this.#last;
    const isDone = await this.editor.copy(slot, 'Shift');
    deviceEventEmitter.emit('reqSyncProfile');
    const title = { key: 'ProfileTitle', args: [String(slot)] };
    deviceEventEmitter.emit(
      'promptMsg',
      isDone ? { key: 'SyncFromMasterProfileSuccess', args: [title] } : 'SyncFromMasterProfileFailed',
    );
  }

  /** The pages show the new slot at once, and the old one again when the controller has not followed. */
  async #switchTo(slot: ProfileSlot): Promise<boolean> {
    const wish = (this.#wish = { slot });
    this.#isInShift = slot === 'Shift';
    this.#show(slot);
    const isThere = await this.switchController(slot, () => this.#wish === wish);
    if (isThere) this.#open = slot;
    if (this.#wish !== wish) return isThere;
    this.#wish = undefined;
    if (isThere || !this.editor.record) return isThere;
    this.#isInShift = this.#open === 'Shift';
    this.#show(this.#open);
    deviceEventEmitter.emit('promptMsg', 'ReportRateSwitchFailed');
    return false;
  }

  #show(profileIndex: ProfileSlot): void {
    appStore.dispatch('setDeviceProfileIndex', { deviceId: this.deviceId, profileIndex });
    deviceEventEmitter.emit('reqSyncProfile');
  }
}
