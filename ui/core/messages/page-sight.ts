import { ref } from 'vue';
import { bridge } from '../platform.ts';

/** Whether the page is seen, and has heard what controllers did while it was not. */
export const isInSight = ref(true);

/** Tells whether the page is seen, so that it can rest while it is not. Call once, when the first views are there. */
export function followSight(): void {
  const tell = async (): Promise<void> => {
    const isSeen = !document.hidden;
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
