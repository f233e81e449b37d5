import { computed, ref } from 'vue';
import { store } from '#ui/core/store/store.ts';

/** A quick answer needs no mask. */
const PATIENCE = 200;

/** How many tasks of the page go on. */
const tasks = ref(0);

/** Whether the whole window waits, for one of them or for a controller that is being read. */
export const isWaiting = computed(
  () => tasks.value > 0 || store.getters.getLoadingDevices.some(({ masksWindow }) => masksWindow),
);

/** Keeps the user from the window until the task has ended. */
export async function waitFor<Result>(task: Promise<Result>): Promise<Result> {
  let isCounted = false;
  const timer = setTimeout(() => {
    isCounted = true;
    tasks.value += 1;
  }, PATIENCE);
  try {
    return await task;
  } finally {
    clearTimeout(timer);
    if (isCounted) tasks.value -= 1;
  }
}
