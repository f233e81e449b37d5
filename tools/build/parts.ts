import { writeAppManifest } from './app-manifest.ts';
import { buildPictures } from './pictures.ts';
import { pageStandIns, standIns } from './stand-ins.ts';

export type Platform = 'electron' | 'bench';

/** One independent piece of the output folder. */
export interface Part {
  /** The file or folder that shows that the part was built. */
  output: string;
  /** Only needed there. */
  platform?: Platform;
  /** Files and folders whose change makes it stale. */
  sources: string[];
  build(): Promise<unknown>;
}

/** Loaded when something is built: the bundler takes longer to load than everything else that a start does. */
const page = () => import('./page.ts');
const scripts = () => import('./scripts.ts');

export const parts: Part[] = [
  {
    output: 'index.html',
    sources: ['ui', 'src/common', 'build/icon.png'],
    build: async () => (await page()).buildPage(),
  },
  { output: 'package.json', sources: [], build: writeAppManifest },
  {
    output: 'static',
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
  {
    output: 'main.js',
    platform: 'electron',
    sources: ['src'],
    build: async () => (await scripts()).buildNodeScript({ entry: 'src/main/index.ts', output: 'main.js' }),
  },
  {
    output: 'preload.js',
    platform: 'electron',
    sources: ['src/preload', 'src/common'],
    build: async () =>
      (await scripts()).buildClassicScript({ entry: 'src/preload/index.ts', output: 'preload.js' }),
  },
  {
    output: 'bench.js',
    platform: 'bench',
    sources: ['src', 'bench'],
    build: async () =>
      (await scripts()).buildNodeScript({ entry: 'bench/main.ts', output: 'bench.js', standIns }),
  },
  {
    output: 'bench-preload.js',
    platform: 'bench',
    sources: ['src/preload', 'src/common', 'bench'],
    build: async () =>
      (await scripts()).buildClassicScript({
        entry: 'src/preload/index.ts',
        output: 'bench-preload.js',
        standIns: pageStandIns,
      }),
  },
];
