import type { ProfileSlot } from '#common/records/profile.ts';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { appStore } from '../store/app-store.ts';
import { log } from '../support/log.ts';
import type { Commands } from './commands.ts';
import type { RequestHandlers } from './live-driver.ts';
import { resyncPages, type ProfileEditor } from './profile-editor.ts';
import { initialState, shownSlot, stateAfter, targetSlot, type SlotState } from './slot-state.ts';

/** How to switch a controller to a slot, and how to ask which slot it uses. This differs between protocols. */
interface SlotProtocol {
  /**
   * Switches the controller. Resolves to true if that has worked. Must call `beginTry` right before each try, which
   * notes the try. If it returns false, the player wants another slot, and there must be no further try.
   */
  openSlot(slot: ProfileSlot, beginTry: () => boolean): Promise<boolean>;
  /**
   * Asks which slot the controller uses, and passes the answer to `ActiveSlot.receiveAnswer`. Missing if the controller
   * always announces its new slot.
   */
  askForActiveSlot?(): Promise<unknown>;
}

/** The results of a try to switch the controller. `Commands.send` repeats the try until the result is `DONE`. */
const DONE = true;
const TRY_AGAIN = false;

/**
 * Makes the pages show the slot that the controller uses, and the controller use the slot that the player has chosen on
 * a page. `slot-state.ts` has the rules.
 */
export class ActiveSlot {
  #knownState: SlotState | undefined;
  #pendingSwitch: Promise<boolean> | undefined;
  /** Settles when the controller has answered which slot it uses. */
  #slotAnswer: Promise<unknown> | undefined;

  constructor(
    private readonly deviceId: string,
    private readonly editor: ProfileEditor,
    private readonly commands: Commands,
    private readonly protocol: SlotProtocol,
  ) {}

  readonly requestHandlers: RequestHandlers = {
    reqSwitchProfile: ({ profileIndex }) => this.#applyChoice(stateAfter.choice(this.#state, profileIndex)),
    reqBackToLastProfile: () => this.#applyChoice(stateAfter.shiftClosed(this.#state)),
    syncFromMasterProfile: () => this.#copyToShift(),
  };

  /** Call when the controller has been read. `slot` was active then. The player may have chosen another one since. */
  start(slot: ProfileSlot): void {
    if (slot === 'Shift') log.warn('forcibly switch to Profile1');
    this.#setState({ ...initialState(slot), isChoiceUnknown: this.#state.isChoiceUnknown });
  }

  /** Call when the controller announces that another slot is active. If it doesn't tell which one, it's asked. */
  followSwitch(slot?: ProfileSlot): void {
    this.#setState(stateAfter.announcement(this.#state, slot));
    if (!slot) this.#slotAnswer = this.protocol.askForActiveSlot?.();
  }

  /** Call when the controller has told its slot. `isCertain` is false if this may answer an earlier question. */
  receiveAnswer(slot: ProfileSlot, isCertain: boolean): void {
    this.#setState(stateAfter.answer(this.#state, slot, isCertain));
  }

  /** The state of the slots. Until it's known, the controller is assumed to use the slot that the pages show. */
  get #state(): SlotState {
    return this.#knownState ?? initialState(this.editor.slot);
  }

  /** Follows a choice on a page. Ignores choices before the controller is loaded, as it starts in its own slot. */
  #applyChoice(stateAfterChoice: SlotState): true | Promise<boolean> | undefined {
    if (this.editor.deviceRecord) this.#setState(stateAfterChoice);
    const hasToSwitch = targetSlot(stateAfterChoice) !== undefined;
    return hasToSwitch ? this.#pendingSwitch : true;
  }

  /** Notes a new state, makes the pages show its slot, and switches the controller if it has to use another slot. */
  #setState(newState: SlotState): void {
    const oldTarget = targetSlot(this.#state);
    const newTarget = targetSlot(newState);
    this.#knownState = newState;
    this.#showOnPages(shownSlot(newState));
    // If the target is still the same, the switch to it has begun already.
    const hasNewTarget = newTarget !== undefined && newTarget !== oldTarget;
    if (hasNewTarget) this.#pendingSwitch = this.#switchTo(newTarget);
  }

  #showOnPages(slot: ProfileSlot): void {
    const isLoaded = this.editor.deviceRecord !== undefined;
    if (!isLoaded || slot === this.editor.slot) return;
    appStore.dispatch('setDeviceProfileIndex', { deviceId: this.deviceId, profileIndex: slot });
    resyncPages();
  }

  /**
   * Switches the controller to a slot. Resolves to true when the last try has ended, even if the controller has refused.
   * Resolves to false if a newer switch or the end of the driver cancels this one before a try.
   */
  #switchTo(slot: ProfileSlot): Promise<boolean> {
    return this.commands.send('slot', async (command) => {
      const isStillWanted = (): boolean => command.isCurrent && targetSlot(this.#state) === slot;
      const beginTry = (): boolean => {
        if (!isStillWanted()) return false;
        this.#setState(stateAfter.switchRequest(this.#state));
        return true;
      };
      const hasSwitched = await this.protocol.openSlot(slot, beginTry);
      if (!isStillWanted()) return DONE;
      if (hasSwitched) {
        this.#setState(stateAfter.confirmation(this.#state));
        return DONE;
      }
      // The program never gives up here, as the player would have the keys of the Shift layer in every game.
      const isInShiftLayer = this.#state.activeSlot === 'Shift';
      if (isInShiftLayer) return TRY_AGAIN;
      this.#giveUpSwitchTo(slot);
      return DONE;
    });
  }

  /** After the controller has refused to switch, the pages show the slot that it still uses. */
  #giveUpSwitchTo(refusedSlot: ProfileSlot): void {
    const usesOtherSlot = this.#state.activeSlot !== refusedSlot;
    if (usesOtherSlot) deviceEventEmitter.emit('promptMsg', 'ReportRateSwitchFailed');
    this.#setState(stateAfter.refusal(this.#state));
    // The player may have chosen yet another slot on the controller, so the program asks which slot it uses.
    if (this.protocol.askForActiveSlot) this.followSwitch();
  }

  /** Overwrites the Shift layer with the numbered slot that the player has chosen last. */
  async #copyToShift(): Promise<void> {
    // After a switch on the controller itself, `chosenSlot` is only right once the controller has told its new slot.
    await this.#slotAnswer;
    const { chosenSlot } = this.#state;
    const isCopied = await this.editor.copy(chosenSlot, 'Shift');
    resyncPages();
    const title = { key: 'ProfileTitle', args: [String(chosenSlot)] };
    const successMessage = { key: 'SyncFromMasterProfileSuccess', args: [title] };
    deviceEventEmitter.emit('promptMsg', isCopied ? successMessage : 'SyncFromMasterProfileFailed');
  }
}
