import { build, esmExternalRequirePlugin, mergeConfig, type InlineConfig, type LibraryOptions } from 'vite';
import { standIns } from '../../bench/stand-ins.ts';
import { writeBenchResources } from './bench-resources.ts';
import { workers } from './firmware-files.ts';
import { listPackages } from './list-packages.ts';
import { appFolder, benchFolder, inProject, manifest, root } from '../project.ts';

/** `dependencies` are installed beside the program; every other package becomes part of its files. */
const installed = ['electron', ...Object.keys(manifest.dependencies)];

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

/** Modules for Node, by their names in the folder. */
function buildModules(outDir: string, modules: Record<string, string>): Promise<unknown> {
  const config: InlineConfig = {
    // Some packages ask for it in the old way, which would pass the bench by.
    plugins: [esmExternalRequirePlugin({ external: ['electron'] })],
    ssr: { noExternal: true, external: installed },
    build: { outDir, ssr: true, target: 'node20', rolldownOptions: { input: modules } },
  };
  return build(mergeConfig(common, config));
}

/** One classic script, as a sandboxed window and a plain page take it. */
function buildScript(outDir: string, name: string, entry: string, format: 'cjs' | 'iife'): Promise<unknown> {
  const lib: LibraryOptions = { entry: { [name]: inProject(entry) }, formats: [format], name: 'electron' };
  const config: InlineConfig = { build: { outDir, lib, rolldownOptions: { external: ['electron'] } } };
  return build(mergeConfig(common, config));
}

export const buildMain = () => buildModules(appFolder, { main: 'src/main/index.ts' });
export const buildPreload = () => buildScript(appFolder, 'preload', 'src/preload/index.ts', 'cjs');

/** The bench runs the program as it is built for Electron: only what the program asks for is another. */
export async function buildBench(): Promise<void> {
  const scripts = Object.entries(workers).map(([name, file]) => [
    `resources/dfu/${name}`,
    `bench/firmware/workers/${file}.ts`,
  ]);
  const modules = {
    main: 'bench/main.ts',
    resolve: 'bench/resolve.ts',
    ...standIns,
    ...(Object.fromEntries(scripts) as Record<string, string>),
  };
  writeBenchResources();
  await buildModules(benchFolder, modules);
  await buildScript(benchFolder, 'page', 'bench/desktop/page/index.ts', 'iife');
  await buildScript(benchFolder, 'receiver', 'bench/desktop/page/receiver.ts', 'iife');
}
