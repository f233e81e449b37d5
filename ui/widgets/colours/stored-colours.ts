import { computed, ref } from 'vue';
import { store } from '#ui/core/store/store.ts';

/** Marks a place without a colour in the list of stored colours. */
export const EMPTY = 'transparent';
const PLACES = 7;

/** The colours that the player has stored for later use. All colour pickers share them. */
export function useStoredColours() {
  const storedColours = computed(() => {
    const colours = store.getters.getCustomizeColors;
    return colours.length === PLACES ? colours : Array<string>(PLACES).fill(EMPTY);
  });
  const isFull = computed(() => !storedColours.value.includes(EMPTY));
  /** The place whose colour is replaced next if no place is empty. The player can also choose another place. */
  const chosenPlace = ref(0);

  /**
   * Stores a colour at the first empty place, and chooses this place. If there is none, replaces the colour at the
   * chosen place, and chooses the next one.
   */
  function storeColour(colour: string): void {
    const emptyPlace = storedColours.value.indexOf(EMPTY);
    const hasEmptyPlace = emptyPlace >= 0;
    const place = hasEmptyPlace ? emptyPlace : chosenPlace.value;
    chosenPlace.value = hasEmptyPlace ? place : (place + 1) % PLACES;
    store.set('setCustomizeColors', storedColours.value.with(place, colour));
  }

  return { storedColours, isFull, chosenPlace, storeColour };
}
