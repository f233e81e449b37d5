import { computed, ref } from 'vue';

/** Tasks that end within this time, in ms, don't show the loader. */
const SHOW_DELAY = 200;

const slowTasks = ref(0);
/** While the loader is shown, it covers the page, so that the player can't press anything. */
export const isLoaderShown = computed(() => slowTasks.value > 0);

/** Shows the loader until the task has ended. Returns the result of the task. */
export async function showLoaderDuring<Result>(task: Promise<Result>): Promise<Result> {
  let isSlow = false;
  const timer = setTimeout(() => {
    isSlow = true;
    slowTasks.value += 1;
  }, SHOW_DELAY);
  try {
    return await task;
  } finally {
    clearTimeout(timer);
    if (isSlow) slowTasks.value -= 1;
  }
}
