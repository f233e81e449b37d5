const MAX_ENTRIES = 10_000;

/** A log with the time of each entry. If it is full, the oldest entries are dropped. */
export class Log<Entry extends object> {
  readonly entries: (Entry & { time: number })[] = [];

  add(entry: Entry): void {
    if (this.entries.push({ time: Date.now(), ...entry }) > MAX_ENTRIES) this.entries.shift();
  }
}

/** Keeps the newest numbers, in no particular order. */
export class RecentNumbers {
  readonly #values = new Float64Array(MAX_ENTRIES);
  #count = 0;

  add(value: number): void {
    this.#values[this.#count++ % MAX_ENTRIES] = value;
  }

  values(): number[] {
    return Array.from(this.#values.subarray(0, this.#count));
  }
}
