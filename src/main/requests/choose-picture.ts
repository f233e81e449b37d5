import { readFile, stat } from 'node:fs/promises';
import { extname } from 'node:path';
import { chooseFile } from '../support/choose-file.ts';

const extensions = ['png', 'jpg', 'jpeg', 'bmp'];
/** Above any photo. It is held twice on its way, and the program has little room for that. */
const LARGEST = 64 * 1024 * 1024;

/** The bytes of a picture file; nothing when the player picks none. Rejects for what is no such file, or can't be read. */
export async function choosePicture(): Promise<Uint8Array<ArrayBuffer> | undefined> {
  const path = await chooseFile([{ name: 'PNG, JPEG, BMP', extensions }]);
  if (!path) return undefined;
  if (!extensions.includes(extname(path).slice(1).toLowerCase())) throw new Error(`Not a picture: ${path}`);
  if ((await stat(path)).size > LARGEST) throw new Error(`Too large for a picture: ${path}`);
  return new Uint8Array(await readFile(path));
}
