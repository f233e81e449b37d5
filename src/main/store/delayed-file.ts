import { mkdirSync, renameSync } from 'node:fs';
import { mkdir, writeFile } from 'node:fs/promises';
import { dirname } from 'node:path';
import { sleep } from '#common/times.ts';
import { replaceFile, RETRY_PAUSE, shouldRetryReplacing } from '../support/replace-file.ts';

const DEBOUNCE_MS = 120;

const files: DelayedFile[] = [];

/** Writes the pending changes of all files. Call at the end of the process. */
export const flushFiles = (): void => files.forEach((file) => void file.flush());

/**
 * A file that is written a moment after its text has changed. Changes in quick succession cause a single write. Each
 * write replaces the whole file, so it's never incomplete.
 */
export class DelayedFile {
  readonly #path: string;
  readonly #makeText: () => string;
  readonly #onError: (error: unknown) => void;
  #timer?: NodeJS.Timeout;
  #isWriting = false;
  /** Each call of `requestWrite` announces a new version of the text. */
  #latestVersion = 0;
  #writtenVersion = 0;

  /** `makeText` returns the current content of the file. */
  constructor(path: string, makeText: () => string, onError: (error: unknown) => void) {
    this.#path = path;
    this.#makeText = makeText;
    this.#onError = onError;
    files.push(this);
  }

  get #isUpToDate(): boolean {
    return this.#writtenVersion === this.#latestVersion;
  }

  /** Call when the text has changed. The file is written soon after. */
  requestWrite(): void {
    this.#latestVersion++;
    if (this.#isWriting) return;
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => void this.#writeUntilCurrent(), DEBOUNCE_MS);
  }

  /** Writes pending changes at once, before it returns. Returns false if that has failed. */
  flush(): boolean {
    clearTimeout(this.#timer);
    if (this.#isUpToDate) return true;
    try {
      mkdirSync(dirname(this.#path), { recursive: true });
      replaceFile(this.#path, this.#makeText());
      this.#writtenVersion = this.#latestVersion;
      return true;
    } catch (error) {
      this.#onError(error);
      return false;
    }
  }

  /**
   * Writes the text, and again if it has changed meanwhile. After a failure, it's only written again when it changes.
   */
  async #writeUntilCurrent(): Promise<void> {
    this.#isWriting = true;
    let triedVersion = 0;
    // `flush` can also write the latest version during this loop.
    while (!this.#isUpToDate && triedVersion !== this.#latestVersion) {
      triedVersion = this.#latestVersion;
      await this.#write(triedVersion).catch(this.#onError);
    }
    this.#isWriting = false;
  }

  /** Writes the text to a new file, and replaces the old file by it. */
  async #write(version: number): Promise<void> {
    const text = this.#makeText();
    // `flush` uses another name for its new file, as both functions can write at the same time.
    const newFile = `${this.#path}.next`;
    await mkdir(dirname(this.#path), { recursive: true });
    await writeFile(newFile, text, { flush: true });
    for (let tries = 1; ; tries++) {
      // `flush` can have written this version or a newer one during any `await`.
      const isOutdated = this.#writtenVersion >= version;
      if (isOutdated) return;
      try {
        // This call is synchronous, so that `flush` can't run between the check and the replacement.
        renameSync(newFile, this.#path);
        this.#writtenVersion = version;
        return;
      } catch (error) {
        // Another program can lock the file for a moment.
        if (!shouldRetryReplacing(error, tries)) throw error;
        await sleep(RETRY_PAUSE);
      }
    }
  }
}
