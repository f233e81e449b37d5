import { existsSync, mkdirSync, rmSync } from 'node:fs';
import { cp } from 'node:fs/promises';
import { join } from 'node:path';
import type { Plugin } from 'vite';
import { appFolder, inProject } from '../project.ts';

/** Loaded when something changed. */
const artwork = () => import('../artwork/pictures.ts');

/** Beside the old ones first, so that a window that is open meanwhile keeps its pictures. */
export async function buildPictures(): Promise<void> {
  const [target, fresh] = [join(appFolder, 'static'), join(appFolder, 'static.new')];
  rmSync(fresh, { recursive: true, force: true });
  mkdirSync(fresh, { recursive: true });
  if (existsSync(inProject('static'))) await cp(inProject('static'), fresh, { recursive: true });
  (await artwork()).writePictures(fresh);
  const patiently = { recursive: true, force: true, maxRetries: 5 };
  rmSync(target, patiently);
  // Windows renames no folder while a virus scanner reads what has just been written there.
  await cp(fresh, target, { recursive: true });
  rmSync(fresh, patiently);
}

/** The path of a picture as the page's files name it, with or without its folder and ending. */
const pictureName = /["'`(](?:static\/)?((?:icons|common|devices)\/[\w+/-]+)(?:\.svg)?["'`)]/g;

/** Fails the build when the page names a picture that is not drawn. */
export const knownPictures: Plugin = {
  name: 'known-pictures',
  async generateBundle(_, bundle) {
    const { pictures } = await artwork();
    const texts = Object.values(bundle).map((file) =>
      file.type === 'chunk' ? file.code : String(file.source),
    );
    const named = new Set(
      texts.flatMap((text) => Array.from(text.matchAll(pictureName), ([, name]) => name!)),
    );
    const missing = [...named].filter((name) => !(name in pictures));
    if (missing.length) this.error(`There is no picture for ${missing.join(', ')}`);
  },
};
