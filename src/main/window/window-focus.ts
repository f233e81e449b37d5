import { firmwareUpdates } from '../devices/firmware/firmware-updates.ts';
import { focusHeartbeat } from '../devices/focus-heartbeat.ts';
import { appStore } from '../store/app-store.ts';

const LINGER = 1000;
const LINGER_WHILE_UPGRADING = 2000;

/** Keeps the controllers awake while the window has the focus, and shortly after. */
export class WindowFocus {
  /** While set, focus changes do not reach the controllers. */
  isKeepHeartbeat = false;
  #mainWindowHasFocused = true;
  #euthanasiaHandler: NodeJS.Timeout | undefined;

  focusStatusChanged(focused: boolean): void {
    if (appStore.state.AppModel.focused !== focused) appStore.dispatch('setFocusStatus', focused);
    if (focused === this.#mainWindowHasFocused || this.isKeepHeartbeat) return;
    this.#mainWindowHasFocused = focused;
    clearTimeout(this.#euthanasiaHandler);
    if (focused) focusHeartbeat.setFocusStatus(true);
    else this.#letSleepAfter(firmwareUpdates.isRunning ? LINGER_WHILE_UPGRADING : LINGER);
  }

  /** The next window's focus then wakes the controllers again. */
  windowClosed(): void {
    clearTimeout(this.#euthanasiaHandler);
    this.#mainWindowHasFocused = false;
    focusHeartbeat.setFocusStatus(false);
  }

  #letSleepAfter(delay: number): void {
    this.#euthanasiaHandler = setTimeout(() => focusHeartbeat.setFocusStatus(false), delay);
  }
}
