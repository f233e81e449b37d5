import { deviceEventEmitter } from '../events/event-channels.ts';

/** In milliseconds. */
const HEARTBEAT_INTERVAL = 1000;

type FocusListener = (focused: boolean) => void;

/** Keeps the controllers awake while the program counts as focused, by a heartbeat to the drivers each second. */
class FocusHeartbeat {
  #focused = true;
  readonly #listeners = new Set<FocusListener>();

  start(): void {
    setInterval(() => this.emitHeartbeat(), HEARTBEAT_INTERVAL);
  }

  isFocused(): boolean {
    return this.#focused;
  }

  /** Returns true if the focus has changed. With focus, the drivers get a heartbeat at once, changed or not. */
  setFocusStatus(focused: boolean): boolean {
    const changed = focused !== this.#focused;
    this.#focused = focused;
    if (changed) this.#notify(focused);
    this.emitHeartbeat();
    return changed;
  }

  /** Returns a function that stops listening. */
  onFocusStatusChanged(listener: FocusListener): () => void {
    this.#listeners.add(listener);
    return () => void this.#listeners.delete(listener);
  }

  emitHeartbeat(): void {
    if (this.#focused) deviceEventEmitter.emit('profileHeartbeat');
  }

  #notify(focused: boolean): void {
    for (const listener of [...this.#listeners]) {
      try {
        listener(focused);
      } catch {
        // The other listeners still have to be notified.
      }
    }
  }
}

export const focusHeartbeat = new FocusHeartbeat();
