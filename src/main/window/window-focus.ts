import { firmwareUpdates } from '../devices/firmware/firmware-updates.ts';
import { focusHeartbeat } from '../devices/focus-heartbeat.ts';
import { appStore } from '../store/app-store.ts';

/** How long the controllers are kept awake after the window has lost the focus, in milliseconds. */
const SLEEP_DELAY = 1000;
const SLEEP_DELAY_DURING_UPDATE = 2000;

const keepControllersAwake = (): unknown => focusHeartbeat.setFocusStatus(true);
const letControllersSleep = (): unknown => focusHeartbeat.setFocusStatus(false);

/** Keeps the controllers awake while the window has the focus. */
export class WindowFocus {
  /** While this is true, the controllers stay as they are, awake or asleep, whatever the focus does. */
  isKeepHeartbeat = false;
  /** The focus to which the controllers were last adapted. */
  #mainWindowHasFocused = true;
  /** The timer that lets the controllers sleep. */
  #euthanasiaHandler: NodeJS.Timeout | undefined;

  /** Call at each change of the focus, and also at intervals. */
  focusStatusChanged(focused: boolean): void {
    if (appStore.state.AppModel.focused !== focused) appStore.dispatch('setFocusStatus', focused);
    // A change that is ignored now is handled by the first call after `isKeepHeartbeat` has become false.
    if (this.isKeepHeartbeat) return;
    const areControllersAdapted = focused === this.#mainWindowHasFocused;
    if (!areControllersAdapted) this.#adaptControllers(focused);
  }

  /** Keeps the controllers awake if the window has the focus, and otherwise lets them sleep after a moment. */
  #adaptControllers(focused: boolean): void {
    this.#mainWindowHasFocused = focused;
    clearTimeout(this.#euthanasiaHandler);
    if (focused) {
      keepControllersAwake();
      return;
    }
    const delay = firmwareUpdates.isRunning ? SLEEP_DELAY_DURING_UPDATE : SLEEP_DELAY;
    this.#euthanasiaHandler = setTimeout(letControllersSleep, delay);
  }

  /** Lets the controllers sleep at once. They are kept awake again when the next window gets the focus. */
  windowClosed(): void {
    clearTimeout(this.#euthanasiaHandler);
    this.#mainWindowHasFocused = false;
    letControllersSleep();
  }
}
