import { mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { cp } from 'node:fs/promises';
import { appFolder, inProject, manifest } from '../project.ts';
import { buildIfStale, type Part } from './freshness.ts';
import { buildPictures } from './pictures.ts';

/** Loaded only when something must be built: loading the bundler takes longer than all else that a start does. */
const loadPageBuild = () => import('./page.ts');
const loadScriptBuilds = () => import('./scripts.ts');

/** All parts of the program and of the bench. They don't depend on each other. */
export const parts: Part[] = [
  {
    output: 'app/index.html',
    sources: ['ui', 'src/common', 'build/icon.png'],
    build: async () => (await loadPageBuild()).buildPage(),
  },
  {
    output: 'app/static',
    sources: [
      'static',
      'tools/artwork',
      'ui/widgets/pictures',
      'ui/widgets/keys',
      'src/common/colours.ts',
      'src/main/devices/catalogue',
    ],
    build: buildPictures,
  },
  { output: 'app/main.js', sources: ['src'], build: async () => (await loadScriptBuilds()).buildMain() },
  {
    output: 'app/preload.js',
    sources: ['src/preload', 'src/common'],
    build: async () => (await loadScriptBuilds()).buildPreload(),
  },
  { output: 'app/package.json', sources: [], build: writeAppManifest },
  { output: 'dfu', sources: ['src/main/dfu'], build: copyFirmware },
  {
    output: 'bench/main.js',
    sources: ['bench', 'src/main/devices/catalogue', 'src/main/support', 'src/common'],
    build: async () => (await loadScriptBuilds()).buildBench(),
  },
];

/** Copies the firmware into the folder beside the program, where the program looks for it. */
async function copyFirmware(): Promise<void> {
  rmSync(inProject('dist/dfu'), { recursive: true, force: true });
  // Not `cpSync`: on Windows, it crashes Node if the path contains letters such as ü.
  await cp(inProject('src/main/dfu'), inProject('dist/dfu'), { recursive: true });
  const { writeDigests } = await import('./firmware-files.ts');
  writeDigests(inProject('dist/dfu'));
}

/** Writes the `package.json` that makes the output folder a program for Electron. */
async function writeAppManifest(): Promise<void> {
  const { name, version } = manifest;
  mkdirSync(appFolder, { recursive: true });
  writeFileSync(
    inProject('dist/app/package.json'),
    JSON.stringify({ name, version, type: 'module', main: 'main.js' }),
  );
}

export async function buildAll(): Promise<void> {
  await Promise.all(parts.map(buildIfStale));
}
