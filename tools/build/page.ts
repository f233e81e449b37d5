import vue from '@vitejs/plugin-vue';
import { readFileSync, readdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { build, type Plugin, type Rolldown } from 'vite';
import { appFolder, inProject } from '../project.ts';
import { fontSheets } from './fonts.ts';
import { listPackages } from './list-packages.ts';
import { knownPictures } from './pictures.ts';

const windowIcon: Plugin = {
  name: 'window-icon',
  generateBundle() {
    const source = readFileSync(inProject('build/icon.png'));
    this.emitFile({ type: 'asset', fileName: 'assets/icon.png', source });
  },
};

/** Afterwards, so that a window that is open meanwhile keeps its files as long as possible. */
function removeOldAssets({ output }: Rolldown.RolldownOutput): void {
  const written = new Set(output.map(({ fileName }) => fileName));
  for (const name of readdirSync(join(appFolder, 'assets')))
    if (!written.has(`assets/${name}`)) rmSync(join(appFolder, 'assets', name));
}

export async function buildPage(): Promise<void> {
  const result = await build({
    configFile: false,
    root: inProject('ui'),
    base: './',
    logLevel: 'warn',
    publicDir: false,
    // Pictures lie beside the page and are named by their path.
    plugins: [
      vue({ features: { optionsAPI: false }, template: { transformAssetUrls: false } }),
      fontSheets,
      windowIcon,
      knownPictures,
      listPackages,
    ],
    build: {
      outDir: appFolder,
      emptyOutDir: false,
      // The page's security policy allows data addresses only for pictures.
      assetsInlineLimit: 0,
      sourcemap: true,
      reportCompressedSize: false,
      chunkSizeWarningLimit: Infinity,
      rolldownOptions: {
        // On a busy machine it would explain itself at length.
        checks: { bundlerTimings: false },
        // The first picture waits for one file, not for one after the other.
        output: { codeSplitting: { groups: [{ name: 'start', tags: ['$initial'] }] } },
      },
    },
  });
  removeOldAssets(result as Rolldown.RolldownOutput);
}
