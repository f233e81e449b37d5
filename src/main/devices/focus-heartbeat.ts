import { deviceEventEmitter } from '../events/event-channels.ts';

/** The time between two heartbeats, in milliseconds. */
const HEARTBEAT_INTERVAL = 1000;

type FocusListener = (isFocused: boolean) => void;

/**
 * Knows whether the program counts as focused, which lasts a little longer than the focus of its window. While it does,
 * an event each second, the heartbeat, makes the drivers keep their controllers awake.
 */
class FocusHeartbeat {
  #isFocused = true;
  readonly #listeners = new Set<FocusListener>();

  /** Starts the heartbeat. Call once, when the program starts. */
  start(): void {
    setInterval(() => this.emitHeartbeat(), HEARTBEAT_INTERVAL);
  }

  isFocused(): boolean {
    return this.#isFocused;
  }

  /**
   * Sets whether the program counts as focused, and returns true if that has changed. Each call with `true` also sends
   * a heartbeat at once.
   */
  setFocusStatus(isFocused: boolean): boolean {
    const hasChanged = isFocused !== this.#isFocused;
    this.#isFocused = isFocused;
    if (hasChanged) this.#notifyListeners(isFocused);
    this.emitHeartbeat();
    return hasChanged;
  }

  /** Calls the listener whenever the focus changes, until the returned function is called. */
  onFocusStatusChanged(listener: FocusListener): () => void {
    this.#listeners.add(listener);
    return () => void this.#listeners.delete(listener);
  }

  /** Makes the drivers keep their controllers awake. Does nothing while the program isn't focused. */
  emitHeartbeat(): void {
    if (this.#isFocused) deviceEventEmitter.emit('profileHeartbeat');
  }

  /** Tells all listeners whether the program counts as focused now. */
  #notifyListeners(isFocused: boolean): void {
    // Listeners may add or remove listeners, so the loop runs over a copy.
    const listeners = [...this.#listeners];
    for (const listener of listeners) {
      try {
        listener(isFocused);
      } catch {
        // A listener that fails must not keep the others from being called.
      }
    }
  }
}

export const focusHeartbeat = new FocusHeartbeat();
