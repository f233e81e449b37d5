import type { ProfileSlot } from '#common/records/profile.ts';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { appStore } from '../store/app-store.ts';
import { log } from '../support/log.ts';
import type { Commands } from './commands.ts';
import type { Requests } from './live-driver.ts';
import type { ProfileEditor } from './profile-editor.ts';
import { after, goalOf, shownIn, standingAt, type SlotState } from './slot-state.ts';

/** How a protocol goes from slot to slot. */
interface SlotWay {
  /** Sends the controller there as long as `begin` agrees, which is called before each try. True once it stands there. */
  open(slot: ProfileSlot, begin: () => boolean): Promise<boolean>;
  /** Has `answer` called with where the controller stands, if that does not tell it by itself. */
  ask?(): Promise<unknown>;
}

/** Keeps one controller and its pages in the same slot. */
export class ActiveSlot {
  #known: SlotState | undefined;
  #arrival: Promise<boolean> | undefined;
  #answer: Promise<unknown> | undefined;

  constructor(
    private readonly deviceId: string,
    private readonly editor: ProfileEditor,
    private readonly commands: Commands,
    private readonly way: SlotWay,
  ) {}

  readonly requests: Requests = {
    reqSwitchProfile: ({ profileIndex }) => this.#lead(after.choice(this.#state, profileIndex)),
    reqBackToLastProfile: () => this.#lead(after.wayBack(this.#state)),
    syncFromMasterProfile: () => this.#copyToShift(),
  };

  /** The controller has been read. Meanwhile its player may have gone on. */
  begin(slot: ProfileSlot): void {
    if (slot === 'Shift') log.warn('forcibly switch to Profile1');
    this.#take({ ...standingAt(slot), isHomeOld: this.#state.isHomeOld });
  }

  /** Unasked, the controller tells that it has gone to another slot, and perhaps to which. */
  move(slot?: ProfileSlot): void {
    this.#take(after.move(this.#state, slot));
    if (!slot) this.#answer = this.way.ask?.();
  }

  /** An answer that may be an old one is not sure. */
  answer(slot: ProfileSlot, isSure: boolean): void {
    this.#take(after.answer(this.#state, slot, isSure));
  }

  get #state(): SlotState {
    return this.#known ?? standingAt(this.editor.slot);
  }

  /** True once the controller stands there. One that has not been read yet stands where it will be found. */
  #lead(state: SlotState): unknown {
    if (this.editor.record) this.#take(state);
    return !goalOf(state) || this.#arrival;
  }

  #take(state: SlotState): void {
    const [before, goal, slot] = [goalOf(this.#state), goalOf(state), shownIn(state)];
    this.#known = state;
    if (this.editor.record && slot !== this.editor.slot) {
      appStore.dispatch('setDeviceProfileIndex', { deviceId: this.deviceId, profileIndex: slot });
      deviceEventEmitter.emit('reqSyncProfile');
    }
    if (goal && goal !== before) this.#arrival = this.#send(goal);
  }

  #send(slot: ProfileSlot): Promise<boolean> {
    return this.commands.tell('slot', async (wish) => {
      const isWished = (): boolean => wish.isHeld && goalOf(this.#state) === slot;
      const isThere = await this.way.open(slot, () => {
        if (isWished()) this.#take(after.sending(this.#state));
        return isWished();
      });
      if (isWished() && isThere) this.#take(after.arrival(this.#state));
      // In the Shift layer it is never left: that would be open in every game.
      else if (isWished() && this.#state.at !== 'Shift') this.#giveUp(slot);
      return !isWished();
    });
  }

  #giveUp(slot: ProfileSlot): void {
    if (this.#state.at !== slot) deviceEventEmitter.emit('promptMsg', 'ReportRateSwitchFailed');
    this.#take(after.refusal(this.#state));
    if (this.way.ask) this.move();
  }

  /** The Shift layer starts anew as the slot that the user came from. */
  async #copyToShift(): Promise<void> {
    await this.#answer;
    const { home } = this.#state;
    const isDone = await this.editor.copy(home, 'Shift');
    deviceEventEmitter.emit('reqSyncProfile');
    const title = { key: 'ProfileTitle', args: [String(home)] };
    deviceEventEmitter.emit(
      'promptMsg',
      isDone ? { key: 'SyncFromMasterProfileSuccess', args: [title] } : 'SyncFromMasterProfileFailed',
    );
  }
}
