import { existsSync, mkdirSync, rmSync } from 'node:fs';
import { cp } from 'node:fs/promises';
import { join } from 'node:path';
import type { Plugin } from 'vite';
import { appFolder, inProject } from '../project.ts';

/** Loaded only when pictures must be drawn, or their names checked. */
const loadArtwork = () => import('../artwork/pictures.ts');

/** Draws all pictures into a new folder before it replaces the old one, so that an open window keeps its pictures. */
export async function buildPictures(): Promise<void> {
  const [target, newFolder] = [join(appFolder, 'static'), join(appFolder, 'static.new')];
  rmSync(newFolder, { recursive: true, force: true });
  mkdirSync(newFolder, { recursive: true });
  if (existsSync(inProject('static'))) await cp(inProject('static'), newFolder, { recursive: true });
  (await loadArtwork()).writePictures(newFolder);
  const removeOptions = { recursive: true, force: true, maxRetries: 5 };
  rmSync(target, removeOptions);
  // The folder is copied, not renamed: Windows can't rename it while a virus scanner reads the new files.
  await cp(newFolder, target, { recursive: true });
  rmSync(newFolder, removeOptions);
}

/** Finds the paths of pictures in the page's files. The folder `static` and the ending `.svg` can be left out there. */
const picturePath = /["'`(](?:static\/)?((?:icons|common|devices)\/[\w+/-]+)(?:\.svg)?["'`)]/g;

/** Fails the build if the page uses a picture that `tools/artwork` doesn't draw. */
export const checkPictureNames: Plugin = {
  name: 'known-pictures',
  async generateBundle(_, bundle) {
    const { pictures } = await loadArtwork();
    const texts = Object.values(bundle).map((file) =>
      file.type === 'chunk' ? file.code : String(file.source),
    );
    const usedNames = new Set(
      texts.flatMap((text) => Array.from(text.matchAll(picturePath), ([, name]) => name!)),
    );
    const missing = [...usedNames].filter((name) => !(name in pictures));
    if (missing.length) this.error(`There is no picture for ${missing.join(', ')}`);
  },
};
