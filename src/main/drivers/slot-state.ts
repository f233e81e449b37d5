import type { ProfileSlot } from '#common/records/profile.ts';

type NumberedSlot = Exclude<ProfileSlot, 'Shift'>;

/** Which slot the player wants to use, and which one the controller uses. */
export interface SlotState {
  /** The slot that the player has chosen last, on a page or on the controller. The Shift layer doesn't count. */
  chosenSlot: NumberedSlot;
  /** True if the player has chosen another slot on the controller, which hasn't reported yet which slot it is. */
  isChoiceUnknown: boolean;
  /** True while a page shows the Shift layer. Meanwhile, the controller uses this layer, too. */
  isShiftShown: boolean;
  /** The slot that the controller uses. Undefined while that is unknown. */
  activeSlot: ProfileSlot | undefined;
  /** The slot to which the program has told the controller to switch. Undefined once the switch is confirmed. */
  requestedSlot?: ProfileSlot | undefined;
}

export const shownSlot = ({ chosenSlot, isShiftShown }: SlotState): ProfileSlot =>
  isShiftShown ? 'Shift' : chosenSlot;

/** Returns the slot to which the program still has to switch the controller, if any. */
export function targetSlot(state: SlotState): ProfileSlot | undefined {
  // The player has just chosen a slot on the controller, which hasn't told which one. A switch could undo the choice.
  if (state.isChoiceUnknown) return undefined;
  const wantedSlot = shownSlot(state);
  // An unconfirmed switch can still change the active slot, so even the right one doesn't count as reached yet.
  const isSwitching = state.requestedSlot !== undefined;
  const isReached = state.activeSlot === wantedSlot && !isSwitching;
  return isReached ? undefined : wantedSlot;
}

/** Returns the active slot as a choice of the player. The Shift layer can't be chosen, so slot 1 takes its place. */
const choiceFrom = (activeSlot: ProfileSlot): NumberedSlot => (activeSlot === 'Shift' ? 1 : activeSlot);

/** The state when only the controller's active slot is known. */
export const initialState = (activeSlot: ProfileSlot): SlotState => ({
  chosenSlot: choiceFrom(activeSlot),
  isChoiceUnknown: false,
  isShiftShown: false,
  activeSlot,
});

/** For each kind of event, a function that returns the state after the event. */
export const stateAfter = {
  /** The player has chosen a slot on a page. */
  choice: (state: SlotState, slot: ProfileSlot): SlotState =>
    slot === 'Shift'
      ? { ...state, isShiftShown: true }
      : { ...state, chosenSlot: slot, isChoiceUnknown: false, isShiftShown: false },

  shiftClosed: (state: SlotState): SlotState => ({ ...state, isShiftShown: false }),

  /** The controller has announced that it uses another slot. Some controllers don't tell which one. */
  announcement(state: SlotState, newSlot?: ProfileSlot): SlotState {
    if (!newSlot)
      return {
        ...state,
        activeSlot: undefined,
        requestedSlot: undefined,
        isChoiceUnknown: true,
        isShiftShown: false,
      };
    if (newSlot === state.activeSlot) return state;
    const isRequestedSwitch = newSlot === state.requestedSlot;
    if (isRequestedSwitch) return { ...state, activeSlot: newSlot, requestedSlot: undefined };
    // The player holds the key of the Shift layer. That is no choice of a slot.
    if (newSlot === 'Shift') return state;
    // The player has chosen this slot on the controller. A switch that the program has requested before could still
    // undo that. So `requestedSlot` stays, and `targetSlot` returns the chosen slot until a switch to it is confirmed.
    return { ...state, activeSlot: newSlot, chosenSlot: newSlot, isShiftShown: false };
  },

  /**
   * The controller has answered which slot it uses. If that isn't certain, the answer may be older than the player's
   * last choice, which therefore stays unknown.
   */
  answer(state: SlotState, slot: ProfileSlot, isCertain: boolean): SlotState {
    const chosenSlot = state.isChoiceUnknown ? choiceFrom(slot) : state.chosenSlot;
    if (isCertain) return { ...state, chosenSlot, isChoiceUnknown: false, activeSlot: slot };
    // If the uncertain answer is the Shift layer, it says nothing about the slot that the player has chosen.
    return slot === 'Shift' ? state : { ...state, chosenSlot };
  },

  /** The program tells the controller to switch to the slot that the pages show. */
  switchRequest: (state: SlotState): SlotState => ({ ...state, requestedSlot: shownSlot(state) }),

  /** The controller has switched to the requested slot, and the player hasn't chosen another one meanwhile. */
  confirmation: (state: SlotState): SlotState => ({
    ...state,
    activeSlot: state.requestedSlot,
    requestedSlot: undefined,
  }),

  /** The controller hasn't switched in several tries. The pages go back to the slot that it uses. */
  refusal: ({ activeSlot, chosenSlot }: SlotState): SlotState => initialState(activeSlot ?? chosenSlot),
};
