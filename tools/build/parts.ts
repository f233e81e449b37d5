import { mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { cp } from 'node:fs/promises';
import { appFolder, inProject, manifest } from '../project.ts';
import { bringUpToDate, type Part } from './freshness.ts';
import { buildPictures } from './pictures.ts';

/** Loaded when something is built: the bundler takes longer to load than everything else that a start does. */
const page = () => import('./page.ts');
const scripts = () => import('./scripts.ts');

/** The independent pieces of the program and of the bench. */
export const parts: Part[] = [
  {
    output: 'app/index.html',
    sources: ['ui', 'src/common', 'build/icon.png'],
    build: async () => (await page()).buildPage(),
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
  { output: 'app/main.js', sources: ['src'], build: async () => (await scripts()).buildMain() },
  {
    output: 'app/preload.js',
    sources: ['src/preload', 'src/common'],
    build: async () => (await scripts()).buildPreload(),
  },
  { output: 'app/package.json', sources: [], build: writeAppManifest },
  { output: 'dfu', sources: ['src/main/dfu'], build: copyFirmware },
  {
    output: 'bench/main.js',
    sources: ['bench', 'src/main/devices/catalogue', 'src/main/support', 'src/common'],
    build: async () => (await scripts()).buildBench(),
  },
];

/** Beside the program, where it looks for it. */
async function copyFirmware(): Promise<void> {
  rmSync(inProject('dist/dfu'), { recursive: true, force: true });
  // Its counterpart that doesn't wait ends Node on Windows where the path has letters such as ü.
  await cp(inProject('src/main/dfu'), inProject('dist/dfu'), { recursive: true });
  const { writeDigests } = await import('./firmware-files.ts');
  writeDigests(inProject('dist/dfu'));
}

/** Makes the output folder a program that Electron starts. */
async function writeAppManifest(): Promise<void> {
  const { name, version } = manifest;
  mkdirSync(appFolder, { recursive: true });
  writeFileSync(
    inProject('dist/app/package.json'),
    JSON.stringify({ name, version, type: 'module', main: 'main.js' }),
  );
}

export async function buildAll(): Promise<void> {
  await Promise.all(parts.map(bringUpToDate));
}
