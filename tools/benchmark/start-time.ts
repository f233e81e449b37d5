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
/** Arguments that start an empty program in place of the real one. */
const emptyProgram = ['--program', inProject('tools/benchmark/empty-program')];

/** What the page showed first. The times are in ms since 1970, a clock that all processes share. */
interface FirstPaint {
  time: number;
  /** When the largest element was painted, which is the drawing of the controller. */
  largestTime: number;
  /** The size of all scripts that were loaded before, in bytes. */
  scriptBytes: number;
}

/** Runs in the page. Resolves after its first paint. */
const waitForFirstPaint = (): Promise<FirstPaint> =>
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
        scriptBytes: scripts.reduce((sum, { decodedBodySize }) => sum + decodedBodySize, 0),
      };
      // After this time, nothing larger appears.
      setTimeout(() => resolve({ ...picture, largestTime: performance.timeOrigin + largest }), 700);
    });
    observer.observe({ type: 'paint', buffered: true });
  });

/** Opens the window as the bench does. Playwright would add its own preparations, which take time. */
function openWindow(program: string, profile: string, address: string): ChildProcess {
  const flags = ['--headless', '--remote-debugging-port=0', `--user-data-dir=${profile}`, ...quietFlags];
  return spawn(program, [...flags, `--app=${address}`], { stdio: ['ignore', 'ignore', 'pipe'] });
}

/** Connects to a window that was just opened, and waits for its first paint. */
async function readFirstPaint(window: ChildProcess): Promise<FirstPaint> {
  for await (const line of createInterface(window.stderr!)) {
    const [inspector] = /ws:\S+/.exec(line) ?? [];
    if (!inspector) continue;
    const browser = await chromium.connectOverCDP(inspector);
    const page = browser.contexts()[0]!.pages()[0]!;
    return page.evaluate(waitForFirstPaint);
  }
  throw new Error('Chromium did not start');
}

/** Starts the program and ends it. Its times are returned in ms since the start. */
async function startOnce(userData: string, executablePath: string, args?: string[]): Promise<FirstPaint> {
  const begin = performance.timeOrigin + performance.now();
  const program = await launchBench({ userData, args });
  const window = openWindow(executablePath, join(userData, 'chromium'), program!.page);
  const shown = await readFirstPaint(window);
  window.kill();
  await Promise.all([once(window, 'exit'), program!.stop()]);
  return { ...shown, time: shown.time - begin, largestTime: shown.largestTime - begin };
}

/** The size of the scripts for all pages, in KB. */
function scriptSize(): number {
  const folder = join(appFolder, 'assets');
  const scripts = readdirSync(folder).filter((name) => name.endsWith('.js'));
  return scripts.reduce((sum, name) => sum + statSync(join(folder, name)).size, 0) / 1000;
}

/**
 * Measures the start of the program, and that of an empty one on the same bench. The difference is the program's own.
 */
export async function measureStart(userData: string, executablePath: string): Promise<Figure[]> {
  const start = (args?: string[]): Promise<FirstPaint> => startOnce(userData, executablePath, args);
  const { scriptBytes } = await start();
  const pictures: FirstPaint[] = [];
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
    { what: 'script before the first page', value: scriptBytes / 1000, unit: 'KB', atMost: 300 },
    { what: 'script of all pages', value: scriptSize(), unit: 'KB', atMost: 1200 },
  ];
}
