import { spawn, type ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import { readdirSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { chromium } from 'playwright-core';
import { quietFlags } from '../../bench/desktop/chromium.ts';
import { launchBench } from '../programs/bench-program.ts';
import { appFolder, inProject } from '../project.ts';
import { percentile, type Figure } from './figures.ts';

const RUNS = 9;
const emptyProgram = ['--program', inProject('tools/benchmark/empty-program')];

/** On the clock that all processes of this machine share. */
interface FirstPicture {
  time: number;
  /** When the largest thing on the page is there, the drawing of a controller. */
  largestTime: number;
  /** The bytes of script that it took. */
  script: number;
}

const firstPicture = (): Promise<FirstPicture> =>
  new Promise((resolve) => {
    let largest = 0;
    new PerformanceObserver((list) => {
      largest = list.getEntries().at(-1)!.startTime;
    }).observe({ type: 'largest-contentful-paint', buffered: true });
    const observer = new PerformanceObserver((list) => {
      const [paint] = list.getEntriesByName('first-contentful-paint');
      if (!paint) return;
      const scripts = (performance.getEntriesByType('resource') as PerformanceResourceTiming[]).filter(
        ({ name, startTime }) =>
          name.includes('/assets/') && name.endsWith('.js') && startTime < paint.startTime,
      );
      const picture = {
        time: performance.timeOrigin + paint.startTime,
        script: scripts.reduce((sum, { decodedBodySize }) => sum + decodedBodySize, 0),
      };
      // By then nothing larger comes.
      setTimeout(() => resolve({ ...picture, largestTime: performance.timeOrigin + largest }), 700);
    });
    observer.observe({ type: 'paint', buffered: true });
  });

/** Started by hand, as the bench starts its window: a test driver would add its own preparations. */
function openWindow(program: string, profile: string, address: string): ChildProcess {
  const flags = ['--headless', '--remote-debugging-port=0', `--user-data-dir=${profile}`, ...quietFlags];
  return spawn(program, [...flags, `--app=${address}`], { stdio: ['ignore', 'ignore', 'pipe'] });
}

async function whenShown(window: ChildProcess): Promise<FirstPicture> {
  for await (const line of createInterface(window.stderr!)) {
    const [inspector] = /ws:\S+/.exec(line) ?? [];
    if (!inspector) continue;
    const browser = await chromium.connectOverCDP(inspector);
    const page = browser.contexts()[0]!.pages()[0]!;
    return page.evaluate(firstPicture);
  }
  throw new Error('Chromium did not start');
}

async function startOnce(userData: string, executablePath: string, args?: string[]): Promise<FirstPicture> {
  const begin = performance.timeOrigin + performance.now();
  const program = await launchBench({ userData, args });
  const window = openWindow(executablePath, join(userData, 'chromium'), program!.page);
  const shown = await whenShown(window);
  window.kill();
  await Promise.all([once(window, 'exit'), program!.stop()]);
  return { ...shown, time: shown.time - begin, largestTime: shown.largestTime - begin };
}

function scriptSize(): number {
  const folder = join(appFolder, 'assets');
  const scripts = readdirSync(folder).filter((name) => name.endsWith('.js'));
  return scripts.reduce((sum, name) => sum + statSync(join(folder, name)).size, 0) / 1000;
}

/** Beside the program, an empty one starts on the same bench: what is more is the program's own. */
export async function startTime(userData: string, executablePath: string): Promise<Figure[]> {
  const start = (args?: string[]): Promise<FirstPicture> => startOnce(userData, executablePath, args);
  const { script } = await start();
  const pictures: FirstPicture[] = [];
  const emptyTimes: number[] = [];
  for (let run = 0; run < RUNS; run++) {
    emptyTimes.push((await start(emptyProgram)).time);
    pictures.push(await start());
  }
  const median = (key: 'time' | 'largestTime'): number =>
    percentile(
      pictures.map((picture) => picture[key]),
      0.5,
    );
  return [
    { what: 'start to page shown', value: median('time'), unit: 'ms' },
    {
      what: 'of it more than an empty page takes',
      value: median('time') - percentile(emptyTimes, 0.5),
      unit: 'ms',
      atMost: 300,
    },
    { what: "start to the controller's drawing", value: median('largestTime'), unit: 'ms' },
    { what: 'script before the first page', value: script / 1000, unit: 'KB', atMost: 300 },
    { what: 'script of all pages', value: scriptSize(), unit: 'KB', atMost: 1200 },
  ];
}
