import { current, previous, properties, surfaces } from './backgrounds.ts';

const DURATION = 220;
const RUNNING = 'theme-bg-transitioning';

let timer: ReturnType<typeof setTimeout> | undefined;

export function stopCrossFade(): void {
  clearTimeout(timer);
  document.documentElement.classList.remove(RUNNING);
}

/** Keeps the backgrounds on screen and fades them out. Call it while the old theme still holds. */
export function startCrossFade(): void {
  stopCrossFade();
  const root = document.documentElement;
  const shown = getComputedStyle(root);
  for (const surface of surfaces)
    for (const property of properties)
      root.style.setProperty(
        previous(surface, property),
        shown.getPropertyValue(current(surface, property)).trim(),
      );
  root.style.setProperty('--theme-bg-transition-duration', `${DURATION}ms`);
  // Reading the width ends the previous animation; without it the same class would not start a new one.
  void root.offsetWidth;
  root.classList.add(RUNNING);
  timer = setTimeout(stopCrossFade, DURATION);
}
