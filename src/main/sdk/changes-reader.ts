import type { ProfileSlot } from '#common/records/profile.ts';
import { FailureLog } from '../support/failure-log.ts';
import type { ChangedSections } from './record-storage.ts';

// All times are in milliseconds.
/** How long to wait before a change is read. A setting that the player adjusts changes many times in a row. */
const READ_DELAY = 300;
/** The longest pause before a read. Until it's reached, each failed read doubles the pause. */
const LONGEST_DELAY = 10_000;
const READING = 'reading';

/** Reads the sections that the player has changed on one controller, and retries until the read succeeds. */
export class ChangesReader {
  readonly #sectionsToRead = new Map<ProfileSlot, Set<string>>();
  readonly #failures = new FailureLog();
  #timer: NodeJS.Timeout | undefined;
  /** How long to wait before the next read. */
  #delay = READ_DELAY;
  #isReading = false;
  #isEnded = false;

  constructor(
    /** Reads sections of a slot. Rejects if that fails. */
    private readonly read: (slot: ProfileSlot, sections: string[]) => Promise<void>,
  ) {}

  /** Schedules a read of changed sections. Earlier failures no longer delay it, as the controller responds again. */
  readSoon(changed: ChangedSections): void {
    this.#delay = READ_DELAY;
    this.#add(changed);
    this.#schedule();
  }

  end(): void {
    this.#isEnded = true;
    clearTimeout(this.#timer);
  }

  #add(changed: ChangedSections): void {
    for (const [slot, names] of changed) {
      const namesBefore = this.#sectionsToRead.get(slot) ?? [];
      this.#sectionsToRead.set(slot, new Set([...namesBefore, ...names]));
    }
  }

  /**
   * Schedules the next read, or postpones the scheduled one. Does nothing during a read, as `#readAll` calls this
   * method at its end.
   */
  #schedule(): void {
    clearTimeout(this.#timer);
    if (!this.#isEnded && !this.#isReading && this.#sectionsToRead.size)
      this.#timer = setTimeout(() => void this.#readAll(), this.#delay);
  }

  /** Reads all changed sections. Later changes wait until the end, so that calls to a slow controller don't pile up. */
  async #readAll(): Promise<void> {
    const sectionsToRead = [...this.#sectionsToRead];
    this.#sectionsToRead.clear();
    this.#isReading = true;
    for (const [slot, names] of sectionsToRead) {
      try {
        await this.read(slot, [...names]);
        this.#failures.noteSuccess(READING);
        this.#delay = READ_DELAY;
      } catch (error) {
        this.#delay = Math.min(2 * this.#delay, LONGEST_DELAY);
        this.#failures.logOnce(READING, 'change on the controller not read', slot, error);
        // Sections that couldn't be read are added again for the next read.
        this.#add([[slot, [...names]]]);
      }
    }
    this.#isReading = false;
    this.#schedule();
  }
}
