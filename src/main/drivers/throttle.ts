/** Emits at most one value per interval. The newest value always gets emitted, if need be at the interval's end. */
export class Throttle<Value> {
  #waitingValue: Value | undefined;
  #emittedAt = -Infinity;
  #timer: NodeJS.Timeout | undefined;

  constructor(
    /** In milliseconds. */
    private readonly interval: number,
    private readonly emit: (value: Value) => void,
  ) {}

  /** An urgent value is emitted at once. */
  push(value: Value, isUrgent = false): void {
    const isIntervalOver = performance.now() - this.#emittedAt >= this.interval;
    if (isUrgent || isIntervalOver) return this.#emitNow(value);
    this.#waitingValue = value;
    // While values keep coming, one of them is emitted before this timer fires.
    this.#timer ??= setTimeout(() => this.#emitNow(this.#waitingValue!), this.interval);
  }

  /** Drops the value that is waiting. */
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
