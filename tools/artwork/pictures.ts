import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname, extname, join } from 'node:path';
import { controllerPictures } from './controllers/pictures.ts';
import { iconPictures } from './icons/pictures.ts';
import { wallpaperPictures } from './wallpapers/pictures.ts';

/** How to draw each picture, by its path under "static"; without an ending it is a vector picture. */
export type Pictures = Record<string, () => string | Buffer>;

export const pictures: Pictures = {
  ...controllerPictures,
  ...iconPictures,
  ...wallpaperPictures,
};

/** Draws all of them into a folder. */
export function writePictures(folder: string): void {
  for (const [name, draw] of Object.entries(pictures)) {
    const file = join(folder, extname(name) ? name : `${name}.svg`);
    mkdirSync(dirname(file), { recursive: true });
    writeFileSync(file, draw());
  }
}
