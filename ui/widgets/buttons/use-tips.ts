import { watch, type VNode } from 'vue';
import { hideGlobalTips, showGlobalTips } from '#ui/core/layers/global-tips.ts';
import { inputMode } from '#ui/core/input/input-mode.ts';

/** How long a widget's tip stays after the pointer or the focus has left, in ms. */
const leaveDelays = {
  TextBtn: 200,
  IconBtn: 300,
  StandBtn: 200,
  KeyIcon: 200,
  Widget: 300,
  SubPageSwitcher: 300,
};

interface Delays {
  /** From hover or focus until the tip appears, in ms. */
  showDelay?: number;
  /** From then until the tip disappears by itself, in ms. By default, it doesn't. */
  hideDelay?: number;
}

/** The control whose tip is shown, or will be after its delay. The whole window only has one tip at a time. */
let anchor: Element | undefined;
let timer: ReturnType<typeof setTimeout> | undefined;
let stopWatching: (() => void) | undefined;

/** Replaces the scheduled action, if there is one. */
function schedule(action: () => void, delay: number): void {
  clearTimeout(timer);
  timer = setTimeout(action, delay);
}

function hideTip(): void {
  clearTimeout(timer);
  stopWatching?.();
  anchor = undefined;
  hideGlobalTips();
}

/** For the `v-bind` of an element: shows a text beside the element while that has the pointer or the focus. */
export function useTips(
  text: () => string,
  widget: keyof typeof leaveDelays = 'IconBtn',
  { showDelay = 500, hideDelay }: Delays = {},
) {
  function scheduleTip(): void {
    schedule(() => text() && showGlobalTips(text(), anchor, hideDelay), showDelay);
  }

  function enter({ currentTarget }: Event): void {
    if (!text()) return;
    if (anchor && anchor !== currentTarget) hideTip();
    anchor = currentTarget as Element;
    stopWatching?.();
    stopWatching = watch(text, () => {
      hideGlobalTips();
      scheduleTip();
    });
    scheduleTip();
  }

  function leave({ currentTarget }: Event): void {
    if (currentTarget !== anchor) return;
    stopWatching?.();
    schedule(hideTip, leaveDelays[widget]);
  }

  return {
    onMouseenter: enter,
    onMouseleave: leave,
    onFocus: (event: Event) => void (inputMode.value === 'gamepad' && enter(event)),
    onBlur: leave,
    onVnodeBeforeUnmount: ({ el }: VNode) => void (el === anchor && hideTip()),
  };
}
