import { onUnmounted, shallowRef, type Ref } from 'vue';

const SHOWN_FOR = 2000;

/** A short confirmation on a button: true for a while after each call of `tick`. */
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
