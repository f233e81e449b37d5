import { shallowRef } from 'vue';

interface Tip {
  text: string;
  target?: Element;
}

/** The tooltip that is shown now. The whole window shows one at a time. */
export const globalTip = shallowRef<Tip>();

let hideTimer: ReturnType<typeof setTimeout> | undefined;

/**
 * Shows a tooltip next to its target, or at the top of the window without one. The duration is in ms; with 0, the
 * tooltip stays until it is hidden.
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
