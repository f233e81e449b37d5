import vue from '@vitejs/plugin-vue';
import { readFileSync, readdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { build, type Plugin, type Rolldown } from 'vite';
import { appFolder, inProject } from '../project.ts';
import { fontSheets } from './fonts.ts';
import { listPackages } from './list-packages.ts';
import { checkPictureNames } from './pictures.ts';

const windowIcon: Plugin = {
  name: 'window-icon',
  generateBundle() {
    const source = readFileSync(inProject('build/icon.png'));
    this.emitFile({ type: 'asset', fileName: 'assets/icon.png', source });
  },
};

/** Removes the assets of earlier builds. Call this after the build: an open window needs its files until then. */
function removeOldAssets({ output }: Rolldown.RolldownOutput): void {
  const currentFiles = new Set(output.map(({ fileName }) => fileName));
  for (const name of readdirSync(join(appFolder, 'assets')))
    if (!currentFiles.has(`assets/${name}`)) rmSync(join(appFolder, 'assets', name));
}

export async function buildPage(): Promise<void> {
  const result = await build({
    configFile: false,
    root: inProject('ui'),
    base: './',
    logLevel: 'warn',
    publicDir: false,
    plugins: [
      // The page loads pictures by their paths, so the build must leave these paths as they are.
      vue({ features: { optionsAPI: false }, template: { transformAssetUrls: false } }),
      fontSheets,
      windowIcon,
      checkPictureNames,
      listPackages,
    ],
    build: {
      outDir: appFolder,
      emptyOutDir: false,
      // Small assets aren't inlined: the page's security policy allows data URLs only for pictures.
      assetsInlineLimit: 0,
      sourcemap: true,
      reportCompressedSize: false,
      chunkSizeWarningLimit: Infinity,
      rolldownOptions: {
        // Keeps the bundler from printing a long explanation when a busy machine slows it down.
        checks: { bundlerTimings: false },
        // All scripts for the first paint are in one file, so that the page doesn't load one after the other.
        output: { codeSplitting: { groups: [{ name: 'start', tags: ['$initial'] }] } },
      },
    },
  });
  removeOldAssets(result as Rolldown.RolldownOutput);
}
