import { renameSync, writeFileSync } from 'node:fs';

/** How long to wait before another try to replace a file that is locked, in milliseconds. */
export const RETRY_PAUSE = 50;
const MAX_TRIES = 20;

/**
 * Whether replacing a file should be tried again. A virus scanner locks a file that has just been written, and releases
 * it soon.
 */
export const shouldRetry = (error: unknown, tries: number): boolean =>
  tries < MAX_TRIES && /^(EACCES|EBUSY|EPERM)$/.test((error as NodeJS.ErrnoException).code ?? '');

/** Writes a file so that it's never incomplete: if the process is killed, it has either the old or the new content. */
export function replaceFile(file: string, content: string | Uint8Array): void {
  const newFile = `${file}.new`;
  writeFileSync(newFile, content, { flush: true });
  for (let tries = 1; ; tries++)
    try {
      return renameSync(newFile, file);
    } catch (error) {
      if (!shouldRetry(error, tries)) throw error;
      // Blocks the thread, as this function must not return before the file is replaced.
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, RETRY_PAUSE);
    }
}
