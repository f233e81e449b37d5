import type { ProfileSlot } from '#common/records/profile.ts';
import { FailureLog } from '../support/failure-log.ts';
import type { ChangedSections } from './record-storage.ts';

/** In milliseconds. What a player turns on the controller changes many times. */
const SETTLING = 300;
/** Each pause after a failure is twice as long as the one before, up to this. */
const LONGEST_PAUSE = 10_000;
const READING = 'reading';

/** Reads what the player has changed on one controller, once that has come to rest. */
export class ChangesReader {
  readonly #changed = new Map<ProfileSlot, Set<string>>();
  readonly #failures = new FailureLog();
  #timer: NodeJS.Timeout | undefined;
  #pause = SETTLING;
  #isReading = false;
  #isEnded = false;

  constructor(private readonly read: (slot: ProfileSlot, sections: string[]) => Promise<void>) {}

  /** Whoever tells of a change is there, however long it had been silent. */
  note(changed: ChangedSections): void {
    this.#pause = SETTLING;
    this.#add(changed);
  }

  end(): void {
    this.#isEnded = true;
    clearTimeout(this.#timer);
  }

  #add(changed: ChangedSections): void {
    for (const [slot, names] of changed)
      this.#changed.set(slot, new Set([...(this.#changed.get(slot) ?? []), ...names]));
    this.#readLater();
  }

  #readLater(): void {
    clearTimeout(this.#timer);
    if (!this.#isEnded && !this.#isReading && this.#changed.size)
      this.#timer = setTimeout(() => void this.#readAll(), this.#pause);
  }

  /** What changes meanwhile is read afterwards, so that a slow controller is not asked for more and more at once. */
  async #readAll(): Promise<void> {
    const changed = [...this.#changed];
    this.#changed.clear();
    this.#isReading = true;
    for (const [slot, names] of changed) {
      try {
        await this.read(slot, [...names]);
        this.#failures.end(READING);
        this.#pause = SETTLING;
      } catch (error) {
        this.#pause = Math.min(2 * this.#pause, LONGEST_PAUSE);
        this.#failures.tell(READING, 'change on the controller not read', slot, error);
        this.#add([[slot, [...names]]]);
      }
    }
    this.#isReading = false;
    this.#readLater();
  }
}
