import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname, extname, join } from 'node:path';
import { controllerPictures } from './controllers/pictures.ts';
import { iconPictures } from './icons/pictures.ts';
import type { Pictures } from './kit/pictures.ts';
import { wallpaperPictures } from './wallpapers/pictures.ts';

/** All pictures of the program. */
export const pictures: Pictures = {
  ...controllerPictures,
  ...iconPictures,
  ...wallpaperPictures,
};

/** Draws all pictures into a folder. */
export function writePictures(folder: string): void {
  for (const [name, draw] of Object.entries(pictures)) {
    const file = join(folder, extname(name) ? name : `${name}.svg`);
    mkdirSync(dirname(file), { recursive: true });
    writeFileSync(file, draw());
  }
}
