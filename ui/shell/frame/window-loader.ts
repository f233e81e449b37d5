import { computed, ref } from 'vue';

/** How long a task may take before the loader appears, in ms. */
const SHOW_DELAY = 200;

const slowTasks = ref(0);
/** True while the loader covers the page. The player can't press anything on the page then. */
export const isLoaderShown = computed(() => slowTasks.value > 0);

/** Shows the window's loader until the task ends, but not for tasks that are shorter than `SHOW_DELAY`. */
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
