import { shallowRef } from 'vue';

interface Tip {
  text: string;
  target?: Element;
}

/** The one tip of the window. */
export const globalTip = shallowRef<Tip>();

let timer: ReturnType<typeof setTimeout> | undefined;

/** Beside the target, or at the top of the window. With a duration of 0 ms it stays until it is hidden. */
export function showGlobalTips(text: string, target?: Element, duration = 9_999_999): void {
  clearTimeout(timer);
  globalTip.value = { text, target };
  if (duration) timer = setTimeout(hideGlobalTips, duration);
}

export function hideGlobalTips(): void {
  clearTimeout(timer);
  globalTip.value = undefined;
}
