const MOST = 10_000;

/** Keeps when its entries came, and forgets the oldest. */
export class Log<Entry extends object> {
  readonly entries: (Entry & { time: number })[] = [];

  add(entry: Entry): void {
    if (this.entries.push({ time: Date.now(), ...entry }) > MOST) this.entries.shift();
  }
}

/** Keeps the newest numbers. */
export class Recent {
  readonly #values = new Float64Array(MOST);
  #count = 0;

  add(value: number): void {
    this.#values[this.#count++ % MOST] = value;
  }

  values(): number[] {
    return Array.from(this.#values.subarray(0, this.#count));
  }
}
