import { computed, ref } from 'vue';
import { store } from '#ui/core/store/store.ts';

export const EMPTY = 'transparent';
const SLOTS = 7;

/** The colours that the user keeps, the same in all pickers. */
export function useStoredColours() {
  const slots = computed(() => {
    const stored = store.getters.getCustomizeColors;
    return stored.length === SLOTS ? stored : Array<string>(SLOTS).fill(EMPTY);
  });
  const isFull = computed(() => !slots.value.includes(EMPTY));
  /** The slot that is overwritten next, once all are full. */
  const chosen = ref(0);

  function keep(colour: string): void {
    const place = isFull.value ? chosen.value : slots.value.indexOf(EMPTY);
    chosen.value = isFull.value ? (place + 1) % SLOTS : place;
    store.set('setCustomizeColors', slots.value.with(place, colour));
  }

  return { slots, isFull, chosen, keep };
}
