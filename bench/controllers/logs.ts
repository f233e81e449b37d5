/** The most entries of a log. A bench that runs for days must not fill the memory. */
const MAX_ENTRIES = 10_000;

/** A log with the time of each entry, oldest first. When it's full, the oldest entry is dropped. */
export class Log<Entry extends object> {
  readonly entries: (Entry & { time: number })[] = [];

  add(entry: Entry): void {
    if (this.entries.push({ time: Date.now(), ...entry }) > MAX_ENTRIES) this.entries.shift();
  }
}

/** The latest numbers, in no particular order. */
export class RecentNumbers {
  readonly #values = new Float64Array(MAX_ENTRIES);
  #count = 0;

  add(value: number): void {
    this.#values[this.#count % MAX_ENTRIES] = value;
    this.#count += 1;
  }

  values(): number[] {
    return Array.from(this.#values.subarray(0, this.#count));
  }
}
