import { rmSync } from 'node:fs';

/** Deletes a folder even while files are still being written to it. Node's own retries don't look for new files. */
export function removeFolder(path: string): void {
  for (let triesLeft = 5; ; triesLeft--)
    try {
      return rmSync(path, { recursive: true, force: true, maxRetries: 2 });
    } catch (error) {
      if (!triesLeft) throw error;
    }
}
