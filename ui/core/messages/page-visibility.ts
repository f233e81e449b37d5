import { ref } from 'vue';
import { bridge } from '../platform.ts';

/** True once the page is visible and has received what controllers did while it was hidden. */
export const isPageVisible = ref(true);

/** While the page's root has this class, `base.css` turns off all animations and transitions. */
const HIDDEN_PAGE = 'unseen';

/**
 * Turns animations on again, which starts all CSS animations from their beginning. Those that make a view appear are
 * finished at once, since their views were there before.
 */
function resumeAnimations(): void {
  const { classList } = document.documentElement;
  if (!classList.contains(HIDDEN_PAGE)) return;
  const animationsBefore = new Set(document.getAnimations());
  classList.remove(HIDDEN_PAGE);
  for (const animation of document.getAnimations()) {
    const isEndless = animation.effect?.getComputedTiming().endTime === Infinity;
    // Animations on other timelines follow a scroll position.
    const isTimed = animation.timeline === document.timeline;
    if (isTimed && !isEndless && !animationsBefore.has(animation)) animation.finish();
  }
}

/**
 * Tells the main side whether the page is visible, and stops its animations while it is not. Call once, after the first
 * views are mounted.
 */
export function watchPageVisibility(): void {
  const update = async (): Promise<void> => {
    const isVisible = !document.hidden;
    if (isVisible) resumeAnimations();
    else {
      document.documentElement.classList.add(HIDDEN_PAGE);
      isPageVisible.value = false;
    }
    await bridge.ask('PageSeenRequest', isVisible);
    isPageVisible.value = isVisible && !document.hidden;
  };
  document.addEventListener('visibilitychange', update);
  void update();

  // A hidden page gets no animation frames. What waits for one, such as a view that fades out, would stay in memory.
  const requestFrame = window.requestAnimationFrame.bind(window);
  window.requestAnimationFrame = (callback) =>
    document.hidden ? window.setTimeout(() => callback(performance.now())) : requestFrame(callback);
}
