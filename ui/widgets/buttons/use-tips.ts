import { watch, type VNode } from 'vue';
import { hideGlobalTips, showGlobalTips } from '#ui/core/layers/global-tips.ts';
import { inputMode } from '#ui/core/input/input-mode.ts';

/** How long the tip of a widget outlasts the pointer or the focus, in ms. */
const closeLags = {
  TextBtn: 200,
  IconBtn: 300,
  StandBtn: 200,
  KeyIcon: 200,
  Widget: 300,
  SubPageSwitcher: 300,
};

interface Delays {
  /** From hover or focus to the tip, in ms. */
  showDelay?: number;
  hideDelay?: number;
}

/** The control whose tip is shown or waits for its time: there is one in the whole window. */
let anchor: Element | undefined;
let timer: ReturnType<typeof setTimeout> | undefined;
let stopWatching: (() => void) | undefined;

function later(action: () => void, delay: number): void {
  clearTimeout(timer);
  timer = setTimeout(action, delay);
}

function end(): void {
  clearTimeout(timer);
  stopWatching?.();
  anchor = undefined;
  hideGlobalTips();
}

/** For the `v-bind` of an element: shows the text beside it while it has the pointer or the focus. */
export function useTips(
  text: () => string,
  widget: keyof typeof closeLags = 'IconBtn',
  { showDelay = 500, hideDelay }: Delays = {},
) {
  function showLater(): void {
    later(() => text() && showGlobalTips(text(), anchor, hideDelay), showDelay);
  }

  function enter({ currentTarget }: Event): void {
    if (!text()) return;
    if (anchor && anchor !== currentTarget) end();
    anchor = currentTarget as Element;
    stopWatching?.();
    stopWatching = watch(text, () => {
      hideGlobalTips();
      showLater();
    });
    showLater();
  }

  function leave({ currentTarget }: Event): void {
    if (currentTarget !== anchor) return;
    stopWatching?.();
    later(end, closeLags[widget]);
  }

  return {
    onMouseenter: enter,
    onMouseleave: leave,
    onFocus: (event: Event) => void (inputMode.value === 'gamepad' && enter(event)),
    onBlur: leave,
    onVnodeBeforeUnmount: ({ el }: VNode) => void (el === anchor && end()),
  };
}
