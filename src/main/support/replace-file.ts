import { renameSync, writeFileSync } from 'node:fs';

/** The pause before replacing a file is tried again, in milliseconds. */
export const RETRY_PAUSE = 50;
const MAX_TRIES = 20;

/**
 * True if replacing a file should be tried again after this error: virus scanners lock a new file for a moment. `tries`
 * includes the try that has just failed.
 */
export const shouldRetryReplacing = (error: unknown, tries: number): boolean =>
  tries < MAX_TRIES && /^(EACCES|EBUSY|EPERM)$/.test((error as NodeJS.ErrnoException).code ?? '');

/** Blocks this thread, by waiting for a signal that never comes. */
function blockThread(duration: number): void {
  Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, duration);
}

/** Writes a file. Even if the process is killed meanwhile, the file has either its old or its new content. */
export function replaceFile(file: string, content: string | Uint8Array): void {
  // Renaming the complete new file replaces the old one in a single step.
  const newFile = `${file}.new`;
  writeFileSync(newFile, content, { flush: true });
  for (let tries = 1; ; tries++) {
    try {
      renameSync(newFile, file);
      return;
    } catch (error) {
      if (!shouldRetryReplacing(error, tries)) throw error;
      // `replaceFile` must not return before the file is replaced, so it can't wait for a timer.
      blockThread(RETRY_PAUSE);
    }
  }
}
