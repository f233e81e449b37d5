import { ref } from 'vue';
import { bridge } from '../platform.ts';

/** True while the page is visible, and has caught up with what controllers did while it was hidden. */
export const isPageVisible = ref(true);

/** While the root element has this class, `base.css` turns off all animations and transitions. */
const HIDDEN_PAGE = 'unseen';

const stopAnimations = (): void => document.documentElement.classList.add(HIDDEN_PAGE);

/**
 * Lets CSS animations run again after `stopAnimations`. All of them start anew, but those that end, such as the fading
 * in of a view, have already played before. So they are finished at once.
 */
function restartAnimations(): void {
  const { classList } = document.documentElement;
  if (!classList.contains(HIDDEN_PAGE)) return;
  // Some animations also run on a hidden page, such as that of `InfoBar.vue`.
  const neverStopped = new Set(document.getAnimations());
  classList.remove(HIDDEN_PAGE);
  const restartedAnimations = document.getAnimations().filter((animation) => !neverStopped.has(animation));
  for (const animation of restartedAnimations) {
    const isEndless = animation.effect?.getComputedTiming().endTime === Infinity;
    // Animations on other timelines follow a scroll position.
    const followsTime = animation.timeline === document.timeline;
    if (followsTime && !isEndless) animation.finish();
  }
}

/** The browser draws no frames for a hidden page. Timers replace them, or faded views would stay in memory. */
function runFrameCallbacksWhileHidden(): void {
  const requestFrame = window.requestAnimationFrame.bind(window);
  window.requestAnimationFrame = (callback) =>
    document.hidden ? window.setTimeout(() => callback(performance.now())) : requestFrame(callback);
}

/** Tells the main side whether the page is visible. Call once, after the first views are mounted. */
export function watchPageVisibility(): void {
  let lastUpdate = 0;
  const update = async (): Promise<void> => {
    const thisUpdate = ++lastUpdate;
    if (document.hidden) {
      stopAnimations();
      isPageVisible.value = false;
      await bridge.ask('PageSeenRequest', false);
      return;
    }
    restartAnimations();
    // The main side only replies after it has sent what the page missed while it was hidden.
    await bridge.ask('PageSeenRequest', true);
    // If the page was hidden in the meantime, it has missed more. A later update waits for that.
    if (thisUpdate === lastUpdate) isPageVisible.value = true;
  };
  document.addEventListener('visibilitychange', update);
  void update();
  runFrameCallbacksWhileHidden();
}
