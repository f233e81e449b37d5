import { deviceEventEmitter } from '../events/event-channels.ts';

const HEARTBEAT = 1000;

type FocusListener = (focused: boolean) => void;

/** Knows whether the controllers are to be kept awake, and tells the drivers so once a second. */
class FocusHeartbeat {
  #focused = true;
  readonly #listeners = new Set<FocusListener>();

  start(): void {
    setInterval(() => this.emitHeartbeat(), HEARTBEAT);
  }

  isFocused(): boolean {
    return this.#focused;
  }

  /** Returns whether that changed anything. The drivers hear of a focus at once, even of one they had. */
  setFocusStatus(focused: boolean): boolean {
    const changed = focused !== this.#focused;
    this.#focused = focused;
    if (changed) this.#tell(focused);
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

  #tell(focused: boolean): void {
    for (const listener of [...this.#listeners]) {
      try {
        listener(focused);
      } catch {
        // The others still have to hear of it.
      }
    }
  }
}

export const focusHeartbeat = new FocusHeartbeat();
