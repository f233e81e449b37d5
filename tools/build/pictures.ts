import { existsSync, mkdirSync, rmSync } from 'node:fs';
import { cp } from 'node:fs/promises';
import { join } from 'node:path';
import type { Plugin } from 'vite';
import { appFolder, inProject } from '../project.ts';

/** The module that draws the pictures takes long to load, so it's only loaded when it's needed. */
const loadArtwork = () => import('../artwork/pictures.ts');

/** Draws all pictures. They only replace the old ones at the end, since an open window still uses those. */
export async function buildPictures(): Promise<void> {
  const [folder, newFolder] = [join(appFolder, 'static'), join(appFolder, 'static.new')];
  rmSync(newFolder, { recursive: true, force: true });
  mkdirSync(newFolder, { recursive: true });
  // The project's folder `static` can hold further pictures, which `tools/artwork` doesn't draw.
  if (existsSync(inProject('static'))) await cp(inProject('static'), newFolder, { recursive: true });
  const { writePictures } = await loadArtwork();
  writePictures(newFolder);
  // The new folder is copied, not renamed: Windows can't rename or remove files while a virus scanner reads them.
  const removeOptions = { recursive: true, force: true, maxRetries: 5 };
  rmSync(folder, removeOptions);
  await cp(newFolder, folder, { recursive: true });
  rmSync(newFolder, removeOptions);
}

/** Finds the names of SVG pictures in the page's files, but not those that the page puts together from parts. */
const pictureNamePattern = /["'`(](?:static\/)?((?:icons|common|devices)\/[\w+/-]+)(?:\.svg)?["'`)]/g;

export const checkPictureNames: Plugin = {
  name: 'check-picture-names',
  /** Fails the build if the page uses an SVG picture that `tools/artwork` doesn't draw. */
  async generateBundle(_options, bundle) {
    const { pictures } = await loadArtwork();
    const fileTexts = Object.values(bundle).map((file) =>
      file.type === 'chunk' ? file.code : String(file.source),
    );
    const usedNames = fileTexts.flatMap((text) =>
      Array.from(text.matchAll(pictureNamePattern), ([, name]) => name!),
    );
    const missingNames = [...new Set(usedNames)].filter((name) => !(name in pictures));
    if (missingNames.length) this.error(`There is no picture for ${missingNames.join(', ')}`);
  },
};
