/** Passes on the newest value at most once an interval, and the last one always. */
export class Pacer<Value> {
  #waiting: Value | undefined;
  #sentAt = -Infinity;
  #timer: NodeJS.Timeout | undefined;

  constructor(
    private readonly interval: number,
    private readonly pass: (value: Value) => void,
  ) {}

  /** An urgent value goes at once. */
  put(value: Value, isUrgent = false): void {
    if (isUrgent || performance.now() - this.#sentAt >= this.interval) return this.#send(value);
    this.#waiting = value;
    // While values keep coming, one of them is sent before this fires.
    this.#timer ??= setTimeout(() => this.#send(this.#waiting!), this.interval);
  }

  /** What waits is dropped. */
  end(): void {
    clearTimeout(this.#timer);
  }

  #send(value: Value): void {
    clearTimeout(this.#timer);
    this.#waiting = this.#timer = undefined;
    this.#sentAt = performance.now();
    this.pass(value);
  }
}
