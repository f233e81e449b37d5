import type { ProfileSlot } from '#common/records/profile.ts';

type NumberedSlot = Exclude<ProfileSlot, 'Shift'>;

/** What a player wants of one controller's slots, and what that has told. */
export interface SlotState {
  /** The player's last choice besides the Shift layer, which leads back there. */
  home: NumberedSlot;
  /** There is a newer one, made on the controller, which has not told it yet. */
  isHomeOld: boolean;
  /** The page has opened the Shift layer. */
  isInShift: boolean;
  /** Where the controller stands, if that is known. */
  at: ProfileSlot | undefined;
  /** Where it was sent, until it is known to have arrived. */
  sent?: ProfileSlot | undefined;
}

/** What the pages show. */
export const shownIn = ({ home, isInShift }: SlotState): ProfileSlot => (isInShift ? 'Shift' : home);

/** Where the controller has to be sent, if anywhere. Before its own news are known, nobody could tell the way back. */
export function goalOf(state: SlotState): ProfileSlot | undefined {
  const shown = shownIn(state);
  return state.isHomeOld || (state.at === shown && !state.sent) ? undefined : shown;
}

/** A controller that is in the Shift layer without the pages is brought to the first slot. */
const numbered = (slot: ProfileSlot): NumberedSlot => (slot === 'Shift' ? 1 : slot);

export const standingAt = (slot: ProfileSlot): SlotState => ({
  home: numbered(slot),
  isHomeOld: false,
  isInShift: false,
  at: slot,
});

/** What becomes of it with each event. */
export const after = {
  /** On a page. */
  choice: (state: SlotState, slot: ProfileSlot): SlotState =>
    slot === 'Shift'
      ? { ...state, isInShift: true }
      : { ...state, home: slot, isHomeOld: false, isInShift: false },

  wayBack: (state: SlotState): SlotState => ({ ...state, isInShift: false }),

  /** Unasked, the controller tells that it has gone to another slot, and some tell to which. */
  move(state: SlotState, slot?: ProfileSlot): SlotState {
    if (!slot) return { ...state, isHomeOld: true, isInShift: false, at: undefined, sent: undefined };
    if (slot === state.at) return state;
    if (slot === state.sent) return { ...state, at: slot, sent: undefined };
    // That layer is also open while its key is held.
    if (slot === 'Shift') return state;
    return { ...state, home: slot, isInShift: false, at: slot };
  },

  /** The controller was asked where it stands, and may have answered that before the player went on. */
  answer(state: SlotState, slot: ProfileSlot, isSure: boolean): SlotState {
    const home = state.isHomeOld ? numbered(slot) : state.home;
    if (isSure) return { ...state, home, isHomeOld: false, at: slot };
    return slot === 'Shift' ? state : { ...state, home };
  },

  sending: (state: SlotState): SlotState => ({ ...state, sent: shownIn(state) }),

  /** Only of what is still wished: the player may have gone on from there. */
  arrival: (state: SlotState): SlotState => ({ ...state, at: state.sent, sent: undefined }),

  /** The controller has not gone where it was sent, however often. */
  refusal: ({ at, home }: SlotState): SlotState => standingAt(at ?? home),
};
