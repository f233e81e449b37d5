import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { controllerPictures } from './controllers/pictures.ts';
import { iconPictures } from './icons/pictures.ts';

/** How to draw each picture, by its path under "static" without the ending. */
export type Pictures = Record<string, () => string>;

export const pictures: Pictures = { ...controllerPictures, ...iconPictures };

/** Draws all of them into a folder. */
export function writePictures(folder: string): void {
  for (const [name, draw] of Object.entries(pictures)) {
    const file = join(folder, `${name}.svg`);
    mkdirSync(dirname(file), { recursive: true });
    writeFileSync(file, draw());
  }
}
