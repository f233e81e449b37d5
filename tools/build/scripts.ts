import { build, esmExternalRequirePlugin, mergeConfig, type InlineConfig, type LibraryOptions } from 'vite';
import { standIns } from '../../bench/stand-ins.ts';
import { writeBenchResources } from './bench-resources.ts';
import { flashScripts } from './firmware-files.ts';
import { listPackages } from './list-packages.ts';
import { appFolder, benchFolder, inProject, manifest, root } from '../project.ts';

/** The packages that aren't bundled: Electron provides its own, and `dependencies` are installed beside the program. */
const externalPackages = ['electron', ...Object.keys(manifest.dependencies)];

const commonConfig: InlineConfig = {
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

/** Bundles scripts for Node. `entries` has the source file where each begins, by the name of its bundle in `outDir`. */
function buildModules(outDir: string, entries: Record<string, string>): Promise<unknown> {
  const config: InlineConfig = {
    // Turns `require('electron')`, which some packages use, into an import. The bench can only replace imports.
    plugins: [esmExternalRequirePlugin({ external: ['electron'] })],
    // Vite's options for server-side rendering bundle for Node: here with all packages except for `externalPackages`.
    ssr: { noExternal: true, external: externalPackages },
    build: { outDir, ssr: true, target: 'node20', rolldownOptions: { input: entries } },
  };
  return build(mergeConfig(commonConfig, config));
}

interface Script {
  outDir: string;
  /** The name of the bundle, without an extension. */
  outName: string;
  /** The source file with which the script begins. */
  entry: string;
  /** `cjs` for scripts that call `require`, `iife` for those that run in any page. */
  format: 'cjs' | 'iife';
}

/** Bundles a classic script, for sandboxed windows and plain pages: these can't run modules with imports. */
function buildScript({ outDir, outName, entry, format }: Script): Promise<unknown> {
  const lib: LibraryOptions = {
    entry: { [outName]: inProject(entry) },
    formats: [format],
    // An `iife` script stores its exports in this variable. Only the bench's `page` has some: they replace Electron.
    name: 'electron',
  };
  const config: InlineConfig = { build: { outDir, lib, rolldownOptions: { external: ['electron'] } } };
  return build(mergeConfig(commonConfig, config));
}

export const buildMain = () => buildModules(appFolder, { main: 'src/main/index.ts' });

export const buildPreload = () =>
  buildScript({ outDir: appFolder, outName: 'preload', entry: 'src/preload/index.ts', format: 'cjs' });

/** Bundles the bench, which replaces Electron, the packages for hardware, and the scripts that flash firmware. */
export async function buildBench(): Promise<void> {
  writeBenchResources();
  const simulatedFlashScripts = Object.fromEntries(
    Object.entries(flashScripts).map(([name, replacement]) => [
      `resources/dfu/${name}`,
      `bench/firmware/workers/${replacement}.ts`,
    ]),
  );
  await buildModules(benchFolder, {
    main: 'bench/main.ts',
    // This module redirects imports: where the program imports a package in `standIns`, it gets the stand-in.
    resolve: 'bench/resolve.ts',
    ...standIns,
    ...simulatedFlashScripts,
  });
  const buildPageScript = (outName: string, entry: string): Promise<unknown> =>
    buildScript({ outDir: benchFolder, outName, entry, format: 'iife' });
  await buildPageScript('page', 'bench/desktop/page/index.ts');
  // A web worker that receives messages for the page.
  await buildPageScript('receiver', 'bench/desktop/page/receiver.ts');
}
