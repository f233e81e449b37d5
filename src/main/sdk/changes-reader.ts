import type { ProfileSlot } from '#common/records/profile.ts';
import { FailureLog } from '../support/failure-log.ts';
import type { ChangedSections } from './record-storage.ts';

// In milliseconds:
/** Debounces changes: a setting that the player adjusts on the controller changes many times in a row. */
const READ_DELAY = 300;
/** After each failure the pause doubles, up to this. */
const LONGEST_PAUSE = 10_000;
const READING = 'reading';

/** Reads the sections that the player has changed on one controller, and retries until that succeeds. */
export class ChangesReader {
  readonly #changed = new Map<ProfileSlot, Set<string>>();
  readonly #failures = new FailureLog();
  #timer: NodeJS.Timeout | undefined;
  #pause = READ_DELAY;
  #isReading = false;
  #isEnded = false;

  constructor(private readonly read: (slot: ProfileSlot, sections: string[]) => Promise<void>) {}

  /**
   * Call when a controller reports changes. As it evidently responds again, earlier failures no longer delay the
   * read.
   */
  readSoon(changed: ChangedSections): void {
    this.#pause = READ_DELAY;
    this.#add(changed);
  }

  end(): void {
    this.#isEnded = true;
    clearTimeout(this.#timer);
  }

  #add(changed: ChangedSections): void {
    for (const [slot, names] of changed)
      this.#changed.set(slot, new Set([...(this.#changed.get(slot) ?? []), ...names]));
    this.#schedule();
  }

  #schedule(): void {
    clearTimeout(this.#timer);
    if (!this.#isEnded && !this.#isReading && this.#changed.size)
      this.#timer = setTimeout(() => void this.#readAll(), this.#pause);
  }

  /** Further changes are read afterwards, so that requests to a slow controller don't pile up. */
  async #readAll(): Promise<void> {
    const changed = [...this.#changed];
    this.#changed.clear();
    this.#isReading = true;
    for (const [slot, names] of changed) {
      try {
        await this.read(slot, [...names]);
        this.#failures.end(READING);
        this.#pause = READ_DELAY;
      } catch (error) {
        this.#pause = Math.min(2 * this.#pause, LONGEST_PAUSE);
        this.#failures.tell(READING, 'change on the controller not read', slot, error);
        this.#add([[slot, [...names]]]);
      }
    }
    this.#isReading = false;
    this.#schedule();
  }
}
