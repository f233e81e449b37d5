import type { ProfileSlot } from '#common/records/profile.ts';
import { log } from '../support/log.ts';
import type { ChangedSections } from './record-storage.ts';

/** In milliseconds. What a player turns on the controller changes many times. */
const SETTLING = 300;

/** Reads what the player has changed on one controller, once that has come to rest. */
export class ChangesReader {
  readonly #changed = new Map<ProfileSlot, Set<string>>();
  #timer: NodeJS.Timeout | undefined;
  #isReading = false;
  #isEnded = false;

  constructor(private readonly read: (slot: ProfileSlot, sections: string[]) => Promise<void>) {}

  note(changed: ChangedSections): void {
    for (const [slot, names] of changed)
      this.#changed.set(slot, new Set([...(this.#changed.get(slot) ?? []), ...names]));
    this.#readLater();
  }

  end(): void {
    this.#isEnded = true;
    clearTimeout(this.#timer);
  }

  #readLater(): void {
    clearTimeout(this.#timer);
    if (!this.#isEnded && !this.#isReading && this.#changed.size)
      this.#timer = setTimeout(() => void this.#readAll(), SETTLING);
  }

  /** What changes meanwhile is read afterwards, so that a slow controller is not asked for more and more at once. */
  async #readAll(): Promise<void> {
    const changed = [...this.#changed];
    this.#changed.clear();
    this.#isReading = true;
    for (const [slot, names] of changed) {
      try {
        await this.read(slot, [...names]);
      } catch (error) {
        log.error('change on the controller not read', slot, error);
        this.note([[slot, [...names]]]);
      }
    }
    this.#isReading = false;
    this.#readLater();
  }
}
