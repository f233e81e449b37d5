import type { ProfileSlot } from '#common/records/profile.ts';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { appStore } from '../store/app-store.ts';
import { log } from '../support/log.ts';
import type { Commands } from './commands.ts';
import type { RequestHandlers } from './live-driver.ts';
import type { ProfileEditor } from './profile-editor.ts';
import { initialState, shownSlot, stateAfter, targetSlot, type SlotState } from './slot-state.ts';

/** How a controller's protocol switches slots. */
interface SlotProtocol {
  /**
   * Tells the controller to switch to a slot, and resolves to true once it has. `beginTry` has to be called before each
   * try. If it returns false, the slot is no longer wanted.
   */
  open(slot: ProfileSlot, beginTry: () => boolean): Promise<boolean>;
  /**
   * Asks the controller for its active slot, and passes the answer to `receiveAnswer`. Missing if the controller always
   * announces which slot it switches to.
   */
  ask?(): Promise<unknown>;
}

/** Keeps one controller and the pages that show it in the same slot. */
export class ActiveSlot {
  #lastState: SlotState | undefined;
  /** Resolves to true once the controller has switched to the slot that was requested last. */
  #pendingSwitch: Promise<boolean> | undefined;
  #pendingAnswer: Promise<unknown> | undefined;

  constructor(
    private readonly deviceId: string,
    private readonly editor: ProfileEditor,
    private readonly commands: Commands,
    private readonly protocol: SlotProtocol,
  ) {}

  readonly requests: RequestHandlers = {
    reqSwitchProfile: ({ profileIndex }) => this.#applyChoice(stateAfter.choice(this.#state, profileIndex)),
    reqBackToLastProfile: () => this.#applyChoice(stateAfter.shiftClosed(this.#state)),
    syncFromMasterProfile: () => this.#copyToShift(),
  };

  /**
   * Call when the controller has been loaded, with the slot that was active then. The player may have switched to
   * another one on the controller since.
   */
  start(slot: ProfileSlot): void {
    if (slot === 'Shift') log.warn('forcibly switch to Profile1');
    this.#setState({ ...initialState(slot), isChoiceUnknown: this.#state.isChoiceUnknown });
  }

  /** Call when the controller announces by itself that another slot is active. Some don't tell which one. */
  followSwitch(slot?: ProfileSlot): void {
    this.#setState(stateAfter.announcement(this.#state, slot));
    if (!slot) this.#pendingAnswer = this.protocol.ask?.();
  }

  /** Call with the answer to `ask`. `isCertain` is false if it may be a late answer to an earlier question. */
  receiveAnswer(slot: ProfileSlot, isCertain: boolean): void {
    this.#setState(stateAfter.answer(this.#state, slot, isCertain));
  }

  get #state(): SlotState {
    return this.#lastState ?? initialState(this.editor.slot);
  }

  /**
   * Applies a choice that was made on a page. Returns true if the controller needn't switch, else a promise that
   * resolves to true once it has. Until the controller is loaded, choices are ignored: it starts in its own slot.
   */
  #applyChoice(state: SlotState): unknown {
    if (this.editor.record) this.#setState(state);
    return !targetSlot(state) || this.#pendingSwitch;
  }

  /** Shows the new state's slot on the pages. If the state has another target than before, switches the controller. */
  #setState(state: SlotState): void {
    const targetBefore = targetSlot(this.#state);
    const target = targetSlot(state);
    const shown = shownSlot(state);
    this.#lastState = state;
    if (this.editor.record && shown !== this.editor.slot) {
      appStore.dispatch('setDeviceProfileIndex', { deviceId: this.deviceId, profileIndex: shown });
      deviceEventEmitter.emit('reqSyncProfile');
    }
    if (target && target !== targetBefore) this.#pendingSwitch = this.#switchTo(target);
  }

  #switchTo(slot: ProfileSlot): Promise<boolean> {
    return this.commands.send('slot', async (command) => {
      const isWanted = (): boolean => command.isCurrent && targetSlot(this.#state) === slot;
      const hasSwitched = await this.protocol.open(slot, () => {
        if (isWanted()) this.#setState(stateAfter.request(this.#state));
        return isWanted();
      });
      if (isWanted() && hasSwitched) this.#setState(stateAfter.confirmation(this.#state));
      // Leaving the Shift layer is retried until it works: the layer would otherwise stay active in every game.
      else if (isWanted() && this.#state.activeSlot !== 'Shift') this.#giveUp(slot);
      return !isWanted();
    });
  }

  /** Shows the slot that the controller stays in. */
  #giveUp(slot: ProfileSlot): void {
    if (this.#state.activeSlot !== slot) deviceEventEmitter.emit('promptMsg', 'ReportRateSwitchFailed');
    this.#setState(stateAfter.refusal(this.#state));
    if (this.protocol.ask) this.followSwitch();
  }

  /** Overwrites the Shift layer with the numbered slot that was chosen last. */
  async #copyToShift(): Promise<void> {
    // The player may just have chosen another slot on the controller.
    await this.#pendingAnswer;
    const { chosenSlot } = this.#state;
    const isDone = await this.editor.copy(chosenSlot, 'Shift');
    deviceEventEmitter.emit('reqSyncProfile');
    const title = { key: 'ProfileTitle', args: [String(chosenSlot)] };
    deviceEventEmitter.emit(
      'promptMsg',
      isDone ? { key: 'SyncFromMasterProfileSuccess', args: [title] } : 'SyncFromMasterProfileFailed',
    );
  }
}
