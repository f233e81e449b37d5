import { mkdirSync, renameSync } from 'node:fs';
import { mkdir, writeFile } from 'node:fs/promises';
import { dirname } from 'node:path';
import { sleep } from '#common/times.ts';
import { replaceFile, RETRY_PAUSE, shouldRetry } from '../support/replace-file.ts';

const DEBOUNCE_MS = 120;

const files: DelayedFile[] = [];

/** Writes all pending changes at once. For the end of the process. */
export const flushFiles = (): void => files.forEach((file) => void file.flush());

/**
 * A text file whose content changes often. A burst of requests causes a single write after its end, and requests during
 * a write cause one more. Each write replaces the whole file, so it's never incomplete.
 */
export class DelayedFile {
  readonly #path: string;
  readonly #makeText: () => string;
  readonly #onError: (error: unknown) => void;
  #timer?: NodeJS.Timeout;
  #isWriting = false;
  /** Requests are numbered. The file is up to date once it has the content of the last one. */
  #lastRequest = 0;
  #writtenRequest = 0;

  constructor(path: string, makeText: () => string, onError: (error: unknown) => void) {
    this.#path = path;
    this.#makeText = makeText;
    this.#onError = onError;
    files.push(this);
  }

  /** Call when the text has changed. It's written soon. */
  request(): void {
    this.#lastRequest++;
    if (this.#isWriting) return;
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => void this.#writeUntilCurrent(), DEBOUNCE_MS);
  }

  /** Writes pending changes at once. Returns true if the file is up to date then, and false if writing has failed. */
  flush(): boolean {
    clearTimeout(this.#timer);
    if (this.#writtenRequest === this.#lastRequest) return true;
    try {
      mkdirSync(dirname(this.#path), { recursive: true });
      replaceFile(this.#path, this.#makeText());
      this.#writtenRequest = this.#lastRequest;
      return true;
    } catch (error) {
      this.#onError(error);
      return false;
    }
  }

  async #writeUntilCurrent(): Promise<void> {
    this.#isWriting = true;
    let request: number;
    do {
      request = this.#lastRequest;
      await this.#write(request).catch(this.#onError);
    } while (request < this.#lastRequest && this.#writtenRequest < this.#lastRequest);
    this.#isWriting = false;
  }

  async #write(request: number): Promise<void> {
    const text = this.#makeText();
    // `replaceFile` uses another name, as a flush can run during this write.
    const newFile = `${this.#path}.next`;
    await mkdir(dirname(this.#path), { recursive: true });
    await writeFile(newFile, text, { flush: true });
    // A flush may have written this request or a newer one meanwhile.
    for (let tries = 1; this.#writtenRequest < request; tries++)
      try {
        renameSync(newFile, this.#path);
        this.#writtenRequest = request;
      } catch (error) {
        if (!shouldRetry(error, tries)) throw error;
        await sleep(RETRY_PAUSE);
      }
  }
}
