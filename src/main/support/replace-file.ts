import { renameSync, writeFileSync } from 'node:fs';

/** The file holds either all of the text or what it held before, whenever the process ends. */
export function replaceFile(file: string, text: string): void {
  const beside = `${file}.new`;
  writeFileSync(beside, text, { flush: true });
  renameSync(beside, file);
}
