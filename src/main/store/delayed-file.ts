import { mkdirSync, renameSync } from 'node:fs';
import { mkdir, writeFile } from 'node:fs/promises';
import { dirname } from 'node:path';
import { sleep } from '#common/times.ts';
import { BETWEEN_TRIES, isHeld, replaceFile } from '../support/replace-file.ts';

const DEBOUNCE_MS = 120;

const all: DelayedFile[] = [];

/** For a process that ends: nothing waits any longer. */
export const flushFiles = (): void => all.forEach((file) => void file.flush());

/**
 * Writes a text that changes often. A burst of requests gives one write after its end, requests during a
 * write give one more, and the file is whole at any time.
 */
export class DelayedFile {
  readonly #file: string;
  readonly #makeText: () => string;
  readonly #onError: (error: unknown) => void;
  #timer?: NodeJS.Timeout;
  #isWriting = false;
  /** Requests are counted: the file is up to date when it holds the last one. */
  #requested = 0;
  #held = 0;

  constructor(file: string, makeText: () => string, onError: (error: unknown) => void) {
    this.#file = file;
    this.#makeText = makeText;
    this.#onError = onError;
    all.push(this);
  }

  request(): void {
    this.#requested++;
    if (this.#isWriting) return;
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => void this.#writeAll(), DEBOUNCE_MS);
  }

  /** For what must not get lost: when this returns true, the file holds the last request. */
  flush(): boolean {
    clearTimeout(this.#timer);
    if (this.#held === this.#requested) return true;
    try {
      mkdirSync(dirname(this.#file), { recursive: true });
      replaceFile(this.#file, this.#makeText());
      this.#held = this.#requested;
      return true;
    } catch (error) {
      this.#onError(error);
      return false;
    }
  }

  async #writeAll(): Promise<void> {
    this.#isWriting = true;
    let request: number;
    do {
      request = this.#requested;
      await this.#write(request).catch(this.#onError);
    } while (request < this.#requested && this.#held < this.#requested);
    this.#isWriting = false;
  }

  async #write(request: number): Promise<void> {
    const text = this.#makeText();
    // Not the name that a flush writes to, which may come in between.
    const beside = `${this.#file}.next`;
    await mkdir(dirname(this.#file), { recursive: true });
    await writeFile(beside, text, { flush: true });
    for (let tries = 1; this.#held < request; tries++)
      try {
        renameSync(beside, this.#file);
        this.#held = request;
      } catch (error) {
        if (!isHeld(error, tries)) throw error;
        await sleep(BETWEEN_TRIES);
      }
  }
}
