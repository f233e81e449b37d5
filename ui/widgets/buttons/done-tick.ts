import { onUnmounted, shallowRef, type Ref } from 'vue';

/** In ms. */
const SHOWN_FOR = 2000;

/** For a short confirmation on a button: `isDone` is true for 2 seconds after each call of `tick`. */
export function useDoneTick(): { isDone: Readonly<Ref<boolean>>; tick(): void } {
  const isDone = shallowRef(false);
  let timer: ReturnType<typeof setTimeout> | undefined;
  onUnmounted(() => clearTimeout(timer));
  return {
    isDone,
    tick() {
      clearTimeout(timer);
      isDone.value = true;
      timer = setTimeout(() => (isDone.value = false), SHOWN_FOR);
    },
  };
}
