import { rmSync } from 'node:fs';

const MAX_ATTEMPTS = 6;

/** Deletes a folder, even if new files are still appearing in it. */
export function removeFolder(path: string): void {
  for (let attempt = 1; ; attempt++) {
    try {
      // `maxRetries` only helps with files that are still open, and not with new ones.
      return rmSync(path, { recursive: true, force: true, maxRetries: 2 });
    } catch (error) {
      if (attempt === MAX_ATTEMPTS) throw error;
    }
  }
}
