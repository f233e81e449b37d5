import { computed, ref } from 'vue';

/** A quick answer needs no mask. */
const PATIENCE = 200;

/** How many tasks the whole window waits for. */
const tasks = ref(0);
export const isWaiting = computed(() => tasks.value > 0);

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
