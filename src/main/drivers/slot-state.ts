import type { ProfileSlot } from '#common/records/profile.ts';

type NumberedSlot = Exclude<ProfileSlot, 'Shift'>;

/** Which slot the player wants to see, and which one is active on the controller. */
export interface SlotState {
  /** The numbered slot that the player chose last. When the page closes the Shift layer, it's shown again. */
  chosenSlot: NumberedSlot;
  /** The player has chosen another slot on the controller, which hasn't reported yet which one. */
  isChoiceUnknown: boolean;
  /** The page has opened the Shift layer. */
  isShiftOpen: boolean;
  /** The slot that is active on the controller, if that is known. */
  activeSlot: ProfileSlot | undefined;
  /** The slot that the controller was told to switch to, until the switch is confirmed. */
  requestedSlot?: ProfileSlot | undefined;
}

/** The slot that the pages show. */
export const shownSlot = ({ chosenSlot, isShiftOpen }: SlotState): ProfileSlot =>
  isShiftOpen ? 'Shift' : chosenSlot;

/**
 * The slot that the controller has to be switched to, if any. A controller isn't switched while the player's choice on
 * it is unknown, as that choice would be lost.
 */
export function targetSlot(state: SlotState): ProfileSlot | undefined {
  const shown = shownSlot(state);
  const isReached = state.activeSlot === shown && !state.requestedSlot;
  return state.isChoiceUnknown || isReached ? undefined : shown;
}

/** If a controller is in its Shift layer without a page that has opened that, it's switched to slot 1. */
const chosenSlotFor = (activeSlot: ProfileSlot): NumberedSlot => (activeSlot === 'Shift' ? 1 : activeSlot);

/** The state of a controller for which no other slot has been chosen since this one became active. */
export const initialState = (activeSlot: ProfileSlot): SlotState => ({
  chosenSlot: chosenSlotFor(activeSlot),
  isChoiceUnknown: false,
  isShiftOpen: false,
  activeSlot,
});

/** For each kind of event, a function that returns the state after it. */
export const stateAfter = {
  /** The player has chosen a slot on a page. */
  choice: (state: SlotState, slot: ProfileSlot): SlotState =>
    slot === 'Shift'
      ? { ...state, isShiftOpen: true }
      : { ...state, chosenSlot: slot, isChoiceUnknown: false, isShiftOpen: false },

  /** The page has closed the Shift layer. */
  shiftClosed: (state: SlotState): SlotState => ({ ...state, isShiftOpen: false }),

  /** The controller has announced that another slot is active. Some controllers don't tell which one. */
  announcement(state: SlotState, slot?: ProfileSlot): SlotState {
    if (!slot)
      return {
        ...state,
        isChoiceUnknown: true,
        isShiftOpen: false,
        activeSlot: undefined,
        requestedSlot: undefined,
      };
    if (slot === state.activeSlot) return state;
    if (slot === state.requestedSlot) return { ...state, activeSlot: slot, requestedSlot: undefined };
    // The Shift layer is also active while the player holds its key. That is no choice of a slot.
    if (slot === 'Shift') return state;
    return { ...state, chosenSlot: slot, isShiftOpen: false, activeSlot: slot };
  },

  /**
   * The controller was asked for its active slot. Unless the answer `isCertain`, it may be older than the player's last
   * choice on the controller.
   */
  answer(state: SlotState, slot: ProfileSlot, isCertain: boolean): SlotState {
    const chosenSlot = state.isChoiceUnknown ? chosenSlotFor(slot) : state.chosenSlot;
    if (isCertain) return { ...state, chosenSlot, isChoiceUnknown: false, activeSlot: slot };
    return slot === 'Shift' ? state : { ...state, chosenSlot };
  },

  /** The controller is being told to switch to the shown slot. */
  request: (state: SlotState): SlotState => ({ ...state, requestedSlot: shownSlot(state) }),

  /** The controller has switched to the requested slot, and the player hasn't chosen another one meanwhile. */
  confirmation: (state: SlotState): SlotState => ({
    ...state,
    activeSlot: state.requestedSlot,
    requestedSlot: undefined,
  }),

  /** The controller has not switched to the requested slot in any of several tries. */
  refusal: ({ activeSlot, chosenSlot }: SlotState): SlotState => initialState(activeSlot ?? chosenSlot),
};
