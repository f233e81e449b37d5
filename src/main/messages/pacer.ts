interface Slot<Value> {
  sentAt: number;
  waiting?: Value;
  timer?: NodeJS.Timeout;
}

/** Sends the newest value of each key at most once an interval, and the last one always. */
export class Pacer<Value> {
  readonly #slots = new Map<string, Slot<Value>>();

  constructor(
    private readonly interval: number,
    private readonly send: (value: Value) => void,
  ) {}

  waiting(key: string): Value | undefined {
    return this.#slots.get(key)?.waiting;
  }

  put(key: string, value: Value, isUrgent = false): void {
    const slot = this.#slots.get(key) ?? { sentAt: -Infinity };
    this.#slots.set(key, slot);
    slot.waiting = value;
    const passed = performance.now() - slot.sentAt;
    if (isUrgent || passed >= this.interval) this.#flush(slot);
    else slot.timer ??= setTimeout(() => this.#flush(slot), this.interval - passed);
  }

  forget(key: string): void {
    clearTimeout(this.#slots.get(key)?.timer);
    this.#slots.delete(key);
  }

  #flush(slot: Slot<Value>): void {
    clearTimeout(slot.timer);
    const value = slot.waiting as Value;
    slot.waiting = slot.timer = undefined;
    slot.sentAt = performance.now();
    this.send(value);
  }
}
