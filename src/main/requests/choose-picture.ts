import { readFile, stat } from 'node:fs/promises';
import { extname } from 'node:path';
import { chooseFile } from '../support/choose-file.ts';

const extensions = ['png', 'jpg', 'jpeg', 'bmp'];
/**
 * The largest picture, in bytes. While a picture is sent to the page, it's in memory twice, and a 32-bit process has
 * little memory.
 */
const MAX_SIZE = 64 * 1024 * 1024;

/**
 * Reads a picture that the player chooses. Resolves to undefined if the player cancels, and rejects if the file is no
 * picture or too large.
 */
export async function choosePicture(): Promise<Uint8Array<ArrayBuffer> | undefined> {
  const path = await chooseFile([{ name: 'PNG, JPEG, BMP', extensions }]);
  if (!path) return undefined;
  const extension = extname(path).slice(1).toLowerCase();
  if (!extensions.includes(extension)) throw new Error(`Not a picture: ${path}`);
  if ((await stat(path)).size > MAX_SIZE) throw new Error(`Too large for a picture: ${path}`);
  return new Uint8Array(await readFile(path));
}
