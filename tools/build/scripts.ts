import { build, type InlineConfig, type LibraryOptions } from 'vite';
import { appFolder, inProject, manifest, root } from '../shared/project.ts';
import { aliases } from './stand-ins.ts';

/** `dependencies` are installed beside the program; every other package becomes part of its files. */
const installedPackages = Object.keys(manifest.dependencies ?? {});

interface Script {
  entry: string;
  output: string;
  /** Packages that are replaced with a module of the project. */
  standIns?: Record<string, string>;
}

function common({ output, standIns = {} }: Script): InlineConfig {
  return {
    configFile: false,
    root,
    logLevel: 'warn',
    resolve: { alias: aliases(standIns) },
    build: {
      outDir: appFolder,
      emptyOutDir: false,
      copyPublicDir: false,
      sourcemap: true,
      minify: false,
      reportCompressedSize: false,
      rolldownOptions: {
        checks: { bundlerTimings: false },
        output: { entryFileNames: output, codeSplitting: false },
      },
    },
  };
}

/** One module for Node. */
export function buildNodeScript(script: Script): Promise<unknown> {
  const config = common(script);
  const external = ['electron', ...installedPackages].filter((name) => !script.standIns?.[name]);
  return build({
    ...config,
    ssr: { noExternal: true, external },
    build: { ...config.build, ssr: inProject(script.entry), target: 'node20' },
  });
}

/** One classic script, as a sandboxed window and a plain page take it. */
export function buildClassicScript(script: Script): Promise<unknown> {
  const config = common(script);
  const external = script.standIns ? [] : ['electron'];
  const lib: LibraryOptions = {
    entry: inProject(script.entry),
    formats: [script.standIns ? 'iife' : 'cjs'],
    name: 'preload',
  };
  return build({
    ...config,
    build: { ...config.build, lib, rolldownOptions: { ...config.build?.rolldownOptions, external } },
  });
}
