import { onUnmounted, shallowRef, type Ref } from 'vue';

/** How long the check mark is shown, in ms. */
const CONFIRMATION_TIME = 2000;

/** Lets a button show a check mark for a moment after its action has worked. `isDone` is true meanwhile. */
export function useDoneMark(): { isDone: Readonly<Ref<boolean>>; showDone(): void } {
  const isDone = shallowRef(false);
  let timer: ReturnType<typeof setTimeout> | undefined;
  onUnmounted(() => clearTimeout(timer));
  return {
    isDone,
    showDone() {
      clearTimeout(timer);
      isDone.value = true;
      timer = setTimeout(() => (isDone.value = false), CONFIRMATION_TIME);
    },
  };
}
