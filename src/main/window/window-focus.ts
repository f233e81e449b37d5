import { firmwareUpdates } from '../devices/firmware/firmware-updates.ts';
import { focusHeartbeat } from '../devices/focus-heartbeat.ts';
import { appStore } from '../store/app-store.ts';

/** How long the controllers stay awake after the window has lost the focus. In milliseconds. */
const SLEEP_DELAY = 1000;
const SLEEP_DELAY_DURING_UPDATE = 2000;

/** Keeps the controllers awake while the window has the focus, and for a moment after. */
export class WindowFocus {
  /** While true, focus changes neither wake the controllers nor let them sleep. */
  isKeepHeartbeat = false;
  /** The last focus change that was not ignored because of `isKeepHeartbeat`. */
  #mainWindowHasFocused = true;
  /** Lets the controllers sleep. */
  #euthanasiaHandler: NodeJS.Timeout | undefined;

  /** May also be called when the focus has not changed. */
  focusStatusChanged(focused: boolean): void {
    if (appStore.state.AppModel.focused !== focused) appStore.dispatch('setFocusStatus', focused);
    if (focused === this.#mainWindowHasFocused || this.isKeepHeartbeat) return;
    this.#mainWindowHasFocused = focused;
    clearTimeout(this.#euthanasiaHandler);
    if (focused) focusHeartbeat.setFocusStatus(true);
    else this.#letSleepAfter(firmwareUpdates.isRunning ? SLEEP_DELAY_DURING_UPDATE : SLEEP_DELAY);
  }

  /** Lets the controllers sleep at once. The focus of the next window wakes them again. */
  windowClosed(): void {
    clearTimeout(this.#euthanasiaHandler);
    this.#mainWindowHasFocused = false;
    focusHeartbeat.setFocusStatus(false);
  }

  #letSleepAfter(delay: number): void {
    this.#euthanasiaHandler = setTimeout(() => focusHeartbeat.setFocusStatus(false), delay);
  }
}
