import { mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { cp } from 'node:fs/promises';
import { join } from 'node:path';
import { appFolder, inProject, manifest } from '../project.ts';
import { buildIfStale, type Part } from './freshness.ts';
import { buildPictures } from './pictures.ts';

// These modules take long to load, so they are only loaded if a part is stale.
const loadPageBuild = () => import('./page.ts');
const loadScriptBuilds = () => import('./scripts.ts');
const loadFirmwareFiles = () => import('./firmware-files.ts');

/** All parts of the program and of the bench. None needs another one, so all can be built at the same time. */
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

/** Copies the firmware to where the built program looks for it, and adds the digests by which the program checks it. */
async function copyFirmware(): Promise<void> {
  const target = inProject('dist/dfu');
  rmSync(target, { recursive: true, force: true });
  // `cpSync` would crash Node on Windows if the path contains letters such as ü.
  await cp(inProject('src/main/dfu'), target, { recursive: true });
  const { writeDigests } = await loadFirmwareFiles();
  writeDigests(target);
}

/** Writes the `package.json` by which Electron recognises the folder as a program, and finds its main file. */
async function writeAppManifest(): Promise<void> {
  const { name, version } = manifest;
  mkdirSync(appFolder, { recursive: true });
  const appManifest = { name, version, type: 'module', main: 'main.js' };
  writeFileSync(join(appFolder, 'package.json'), JSON.stringify(appManifest));
}

export async function buildAll(): Promise<void> {
  await Promise.all(parts.map(buildIfStale));
}
