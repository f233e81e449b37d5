import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname, extname, join } from 'node:path';
import { controllerPictures } from './controllers/pictures.ts';
import { iconPictures } from './icons/pictures.ts';
import type { Pictures } from './kit/pictures.ts';
import { wallpaperPictures } from './wallpapers/pictures.ts';

/** All pictures of the program, except for the icon of its window. */
export const pictures: Pictures = {
  ...controllerPictures,
  ...iconPictures,
  ...wallpaperPictures,
};

export function writePictures(folder: string): void {
  for (const [name, draw] of Object.entries(pictures)) {
    // The names of SVG pictures have no ending.
    const isSvg = !extname(name);
    const file = join(folder, isSvg ? `${name}.svg` : name);
    mkdirSync(dirname(file), { recursive: true });
    writeFileSync(file, draw());
  }
}
