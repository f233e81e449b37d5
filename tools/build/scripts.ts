import { build, esmExternalRequirePlugin, mergeConfig, type InlineConfig, type LibraryOptions } from 'vite';
import { standIns } from '../../bench/stand-ins.ts';
import { writeBenchResources } from './bench-resources.ts';
import { workers } from './firmware-files.ts';
import { listPackages } from './list-packages.ts';
import { appFolder, benchFolder, inProject, manifest, root } from '../project.ts';

/** Packages that aren't bundled: Electron has its own, and `dependencies` are installed beside the program. */
const externalPackages = ['electron', ...Object.keys(manifest.dependencies)];

const common: InlineConfig = {
  configFile: false,
  root,
  logLevel: 'warn',
  plugins: [listPackages],
  build: {
    emptyOutDir: false,
    copyPublicDir: false,
    sourcemap: true,
    minify: false,
    reportCompressedSize: false,
    rolldownOptions: {
      checks: { bundlerTimings: false },
      output: { entryFileNames: '[name].js', chunkFileNames: 'shared-[name].js' },
    },
  },
};

/** Bundles modules for Node. `modules` has the source of each, by its name in the output folder. */
function buildModules(outDir: string, modules: Record<string, string>): Promise<unknown> {
  const config: InlineConfig = {
    // Turns `require('electron')`, which some packages use, into an import. The bench can only replace imports.
    plugins: [esmExternalRequirePlugin({ external: ['electron'] })],
    ssr: { noExternal: true, external: externalPackages },
    build: { outDir, ssr: true, target: 'node20', rolldownOptions: { input: modules } },
  };
  return build(mergeConfig(common, config));
}

/** Bundles a classic script. Sandboxed windows and plain pages can't run modules with imports. */
function buildScript(outDir: string, name: string, entry: string, format: 'cjs' | 'iife'): Promise<unknown> {
  const lib: LibraryOptions = { entry: { [name]: inProject(entry) }, formats: [format], name: 'electron' };
  const config: InlineConfig = { build: { outDir, lib, rolldownOptions: { external: ['electron'] } } };
  return build(mergeConfig(common, config));
}

export const buildMain = () => buildModules(appFolder, { main: 'src/main/index.ts' });
export const buildPreload = () => buildScript(appFolder, 'preload', 'src/preload/index.ts', 'cjs');

/**
 * Bundles the bench. It runs the program as built for Electron, and replaces only the packages that reach the platform.
 */
export async function buildBench(): Promise<void> {
  const workerModules = Object.entries(workers).map(([name, file]) => [
    `resources/dfu/${name}`,
    `bench/firmware/workers/${file}.ts`,
  ]);
  const modules = {
    main: 'bench/main.ts',
    resolve: 'bench/resolve.ts',
    ...standIns,
    ...(Object.fromEntries(workerModules) as Record<string, string>),
  };
  writeBenchResources();
  await buildModules(benchFolder, modules);
  await buildScript(benchFolder, 'page', 'bench/desktop/page/index.ts', 'iife');
  await buildScript(benchFolder, 'receiver', 'bench/desktop/page/receiver.ts', 'iife');
}
