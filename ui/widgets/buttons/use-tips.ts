import { watch, type VNode } from 'vue';
import { hideGlobalTips, showGlobalTips } from '#ui/core/layers/global-tips.ts';
import { inputMode } from '#ui/core/input/input-mode.ts';

/** How long a tip stays after its component has lost the pointer or the focus, in ms. */
const leaveDelays = {
  TextBtn: 200,
  IconBtn: 300,
  StandBtn: 200,
  KeyIcon: 200,
  Widget: 300,
  SubPageSwitcher: 300,
};

interface Delays {
  /** How long the control must have the pointer or the focus until the tip appears, in ms. */
  showDelay?: number;
  /** How long the tip is shown, in ms. By default, it stays until the control has lost the pointer or the focus. */
  hideDelay?: number;
}

// The window shows only one tip at a time, so all controls share the following variables.

/** The control whose tip is shown now, or will be shown after its delay. */
let tippedControl: Element | undefined;
let tipTimer: ReturnType<typeof setTimeout> | undefined;
let stopWatchingText: (() => void) | undefined;

/** Calls `action`, which shows or hides the tip, after `delay` ms. An action that was planned before is cancelled. */
function setTipTimer(action: () => void, delay: number): void {
  clearTimeout(tipTimer);
  tipTimer = setTimeout(action, delay);
}

/** Hides the tip. If the tip is still waiting for its delay, it won't appear. */
function closeTip(): void {
  clearTimeout(tipTimer);
  stopWatchingText?.();
  tippedControl = undefined;
  hideGlobalTips();
}

/** Returns the listeners that show and hide a control's tip, for `v-bind`. With an empty text, there is no tip. */
export function useTips(
  text: () => string,
  component: keyof typeof leaveDelays = 'IconBtn',
  { showDelay = 500, hideDelay }: Delays = {},
) {
  function showTip(): void {
    if (text()) showGlobalTips(text(), tippedControl, hideDelay);
  }
  const showTipLater = (): void => setTipTimer(showTip, showDelay);

  function startTip({ currentTarget: control }: Event): void {
    if (!text()) return;
    if (tippedControl && tippedControl !== control) closeTip();
    tippedControl = control as Element;
    // The tip may have been started before: the mouse and the focus can both start the tip of the same control.
    stopWatchingText?.();
    // When the tip's text changes, the old tip disappears, and the new one appears after the delay.
    stopWatchingText = watch(text, () => {
      hideGlobalTips();
      showTipLater();
    });
    showTipLater();
  }

  /** Hides the tip after a delay, unless another control's tip has already replaced it. */
  function endTip({ currentTarget: control }: Event): void {
    if (control !== tippedControl) return;
    stopWatchingText?.();
    setTipTimer(closeTip, leaveDelays[component]);
  }

  return {
    onMouseenter: startTip,
    onMouseleave: endTip,
    onFocus(event: Event): void {
      // Only the controller's focus shows the tip: a mouse click also focuses the control, but must not show the tip.
      if (inputMode.value === 'gamepad') startTip(event);
    },
    onBlur: endTip,
    onVnodeBeforeUnmount({ el }: VNode): void {
      if (el === tippedControl) closeTip();
    },
  };
}
