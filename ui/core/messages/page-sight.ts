import { ref } from 'vue';
import { bridge } from '../platform.ts';

/** Whether the page is seen, and has heard what controllers did while it was not. */
export const isInSight = ref(true);

/** While the page has it, nothing moves: see `base.css`. */
const UNSEEN = 'unseen';

/** What was there before does not appear again, as it would with its animations. */
function moveAgain(): void {
  const { classList } = document.documentElement;
  if (!classList.contains(UNSEEN)) return;
  const before = new Set(document.getAnimations());
  classList.remove(UNSEEN);
  for (const animation of document.getAnimations()) {
    const isEndless = animation.effect?.getComputedTiming().endTime === Infinity;
    // Others follow a scrolled box.
    const isTimed = animation.timeline === document.timeline;
    if (isTimed && !isEndless && !before.has(animation)) animation.finish();
  }
}

/** Tells whether the page is seen, so that it can rest while it is not. Call once, when the first views are there. */
export function followSight(): void {
  const tell = async (): Promise<void> => {
    const isSeen = !document.hidden;
    if (isSeen) moveAgain();
    else document.documentElement.classList.add(UNSEEN);
    if (!isSeen) isInSight.value = false;
    await bridge.ask('PageSeenRequest', isSeen);
    isInSight.value = isSeen && !document.hidden;
  };
  document.addEventListener('visibilitychange', tell);
  void tell();

  // Unseen, there are no frames, and what waits for one, such as a view that fades, would be kept until then.
  const nextFrame = window.requestAnimationFrame.bind(window);
  window.requestAnimationFrame = (run) =>
    document.hidden ? window.setTimeout(() => run(performance.now())) : nextFrame(run);
}
