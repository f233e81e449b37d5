/** Passes on at most one value per interval. Of the values that come in between, only the newest is passed on. */
export class Throttle<Value> {
  #waitingValue: Value | undefined;
  #emittedAt = -Infinity;
  #timer: NodeJS.Timeout | undefined;

  constructor(
    /** The shortest time between two values, in milliseconds. */
    private readonly interval: number,
    private readonly emit: (value: Value) => void,
  ) {}

  /** Passes on the value if it's urgent or the interval is over. If not, it waits, and a newer one can replace it. */
  push(value: Value, isUrgent = false): void {
    const isIntervalOver = performance.now() - this.#emittedAt >= this.interval;
    if (isUrgent || isIntervalOver) return this.#emitNow(value);
    this.#waitingValue = value;
    // If an urgent value comes first, `#emitNow` clears this timer and drops the waiting value.
    this.#timer ??= setTimeout(() => this.#emitNow(this.#waitingValue!), this.interval);
  }

  /** Drops the value that is still waiting. */
  end(): void {
    clearTimeout(this.#timer);
  }

  #emitNow(value: Value): void {
    clearTimeout(this.#timer);
    this.#waitingValue = this.#timer = undefined;
    this.#emittedAt = performance.now();
    this.emit(value);
  }
}
