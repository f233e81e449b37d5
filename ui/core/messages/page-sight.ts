import { bridge } from '../platform.ts';

/** Tells whether the page is seen, so that it can rest while it is not. Call once, when the first views are there. */
export function followSight(): void {
  const tell = (): void => bridge.send('PageSeenRequest', !document.hidden);
  document.addEventListener('visibilitychange', tell);
  tell();

  // Unseen, there are no frames, and what waits for one, such as a view that fades, would be kept until then.
  const nextFrame = window.requestAnimationFrame.bind(window);
  window.requestAnimationFrame = (run) =>
    document.hidden ? window.setTimeout(() => run(performance.now())) : nextFrame(run);
}
