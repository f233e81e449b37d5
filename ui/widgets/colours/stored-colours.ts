import { computed, ref } from 'vue';
import { store } from '#ui/core/store/store.ts';

export const EMPTY = 'transparent';
const SLOTS = 7;

/** The colours that the player has stored. All pickers share them. */
export function useStoredColours() {
  const slots = computed(() => {
    const stored = store.getters.getCustomizeColors;
    return stored.length === SLOTS ? stored : Array<string>(SLOTS).fill(EMPTY);
  });
  const isFull = computed(() => !slots.value.includes(EMPTY));
  /** The slot that the next colour overwrites, if all slots are full. */
  const chosenSlot = ref(0);

  function storeColour(colour: string): void {
    const slot = isFull.value ? chosenSlot.value : slots.value.indexOf(EMPTY);
    chosenSlot.value = isFull.value ? (slot + 1) % SLOTS : slot;
    store.set('setCustomizeColors', slots.value.with(slot, colour));
  }

  return { slots, isFull, chosenSlot, storeColour };
}
