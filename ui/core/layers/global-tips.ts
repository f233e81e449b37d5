import { shallowRef } from 'vue';

interface Tip {
  text: string;
  target?: Element;
}

export const globalTip = shallowRef<Tip>();

let hideTimer: ReturnType<typeof setTimeout> | undefined;

/**
 * Shows a tooltip beside its target, or else at the top of the window. `duration` is in ms. With 0, the tooltip stays
 * until `hideGlobalTips` is called.
 */
export function showGlobalTips(text: string, target?: Element, duration = 9_999_999): void {
  clearTimeout(hideTimer);
  globalTip.value = { text, target };
  if (duration) hideTimer = setTimeout(hideGlobalTips, duration);
}

export function hideGlobalTips(): void {
  clearTimeout(hideTimer);
  globalTip.value = undefined;
}
