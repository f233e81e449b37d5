import { renameSync, writeFileSync } from 'node:fs';

/** In milliseconds. */
export const BETWEEN_TRIES = 50;
const MOST_TRIES = 20;

/** A virus scanner holds what has just been written, and the system refuses meanwhile. */
export const isHeld = (error: unknown, tries: number): boolean =>
  tries < MOST_TRIES && /^(EACCES|EBUSY|EPERM)$/.test((error as NodeJS.ErrnoException).code ?? '');

/** The file holds either all of it or what it held before, whenever the process ends. */
export function replaceFile(file: string, content: string | Uint8Array): void {
  const beside = `${file}.new`;
  writeFileSync(beside, content, { flush: true });
  for (let tries = 1; ; tries++)
    try {
      return renameSync(beside, file);
    } catch (error) {
      if (!isHeld(error, tries)) throw error;
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, BETWEEN_TRIES);
    }
}
