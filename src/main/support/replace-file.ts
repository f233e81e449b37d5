import { renameSync, writeFileSync } from 'node:fs';

/** The file holds either all of it or what it held before, whenever the process ends. */
export function replaceFile(file: string, content: string | Uint8Array): void {
  const beside = `${file}.new`;
  writeFileSync(beside, content, { flush: true });
  renameSync(beside, file);
}
