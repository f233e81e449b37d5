import { rmSync } from 'node:fs';

/** Also one that something still writes to: Node's own tries don't look into it again. */
export function removeFolder(path: string): void {
  for (let triesLeft = 5; ; triesLeft--)
    try {
      return rmSync(path, { recursive: true, force: true, maxRetries: 2 });
    } catch (error) {
      if (!triesLeft) throw error;
    }
}
