import { spawn, type ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import { readdirSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { chromium } from 'playwright-core';
import { quietFlags } from '../../bench/desktop/chromium.ts';
import { launchBench } from '../programs/bench-program.ts';
import { appFolder, inProject } from '../project.ts';
import { median, type Figure } from './figures.ts';

const RUNS = 9;
const emptyProgramArgs = ['--program', inProject('tools/benchmark/empty-program')];

/** How a page has started. The times are in ms since 1970, a clock that all processes share. */
interface PageStart {
  /** When the first text or picture was painted. */
  firstPaintAt: number;
  /** When the largest element was painted, which is the drawing of the controller. */
  largestPaintAt: number;
  /** The size of all scripts that were loaded before the first paint, in bytes. */
  scriptBytes: number;
}

/**
 * Runs in the page, and returns how it has started. Don't give names to the functions in this one, not even by a
 * constant: the package that runs TypeScript would add calls of `__name`, which only pages from `openPage` have.
 */
async function watchPageStart(): Promise<PageStart> {
  let largestPaint = 0;
  // The browser reports each element that is larger than all painted before.
  new PerformanceObserver((list) => {
    largestPaint = list.getEntries().at(-1)!.startTime;
  }).observe({ type: 'largest-contentful-paint', buffered: true });
  const firstPaint = await new Promise<number>((resolve) => {
    new PerformanceObserver((list) => {
      const [paint] = list.getEntriesByName('first-contentful-paint');
      if (paint) resolve(paint.startTime);
    }).observe({ type: 'paint', buffered: true });
  });

  const resources = performance.getEntriesByType('resource') as PerformanceResourceTiming[];
  const scriptsBeforePaint = resources.filter(
    ({ name, startTime }) => name.includes('/assets/') && name.endsWith('.js') && startTime < firstPaint,
  );
  // Long enough until the largest element has appeared.
  await new Promise((resolve) => setTimeout(resolve, 700));
  return {
    firstPaintAt: performance.timeOrigin + firstPaint,
    largestPaintAt: performance.timeOrigin + largestPaint,
    scriptBytes: scriptsBeforePaint.reduce((sum, { decodedBodySize }) => sum + decodedBodySize, 0),
  };
}

interface WindowOptions {
  executablePath: string;
  profileFolder: string;
  address: string;
}

/** Opens a page in Chromium as the bench does. Playwright's own preparations would count as time of the start. */
function openWindow({ executablePath, profileFolder, address }: WindowOptions): ChildProcess {
  const flags = [
    '--headless',
    '--remote-debugging-port=0',
    `--user-data-dir=${profileFolder}`,
    ...quietFlags,
  ];
  // `readPageStart` reads the error output.
  return spawn(executablePath, [...flags, `--app=${address}`], { stdio: ['ignore', 'ignore', 'pipe'] });
}

/** Connects to a window that was just opened, and waits until its page has started. */
async function readPageStart(chromiumProcess: ChildProcess): Promise<PageStart> {
  // In its error output, Chromium prints the address through which other programs can control it.
  for await (const line of createInterface(chromiumProcess.stderr!)) {
    const controlAddress = /ws:\S+/.exec(line)?.[0];
    if (!controlAddress) continue;
    const browser = await chromium.connectOverCDP(controlAddress);
    const page = browser.contexts()[0]!.pages()[0]!;
    return page.evaluate(watchPageStart);
  }
  throw new Error('Chromium did not start');
}

interface StartDurations {
  /** From the start of the program to the first and to the largest paint, in ms. */
  toFirstPaint: number;
  toLargestPaint: number;
  scriptBytes: number;
}

/** Starts the program, and ends it when its page has started. */
async function startOnce(userData: string, executablePath: string, args?: string[]): Promise<StartDurations> {
  const begin = performance.timeOrigin + performance.now();
  const program = await launchBench({ userData, args });
  const profileFolder = join(userData, 'chromium');
  const chromiumProcess = openWindow({ executablePath, profileFolder, address: program.page });
  const { firstPaintAt, largestPaintAt, scriptBytes } = await readPageStart(chromiumProcess);
  chromiumProcess.kill();
  await Promise.all([once(chromiumProcess, 'exit'), program.stop()]);
  return { toFirstPaint: firstPaintAt - begin, toLargestPaint: largestPaintAt - begin, scriptBytes };
}

/** Returns the size of the scripts for all pages, in KB. */
function scriptSize(): number {
  const folder = join(appFolder, 'assets');
  const scripts = readdirSync(folder).filter((name) => name.endsWith('.js'));
  const bytes = scripts.reduce((sum, name) => sum + statSync(join(folder, name)).size, 0);
  return bytes / 1000;
}

/** Compares the start of the program with that of an empty one. The program itself causes the difference. */
export async function measureStart(userData: string, executablePath: string): Promise<Figure[]> {
  const start = (args?: string[]): Promise<StartDurations> => startOnce(userData, executablePath, args);
  // The first start also creates the data of the program and of Chromium, so its times don't count.
  const { scriptBytes } = await start();
  const starts: StartDurations[] = [];
  const emptyStarts: StartDurations[] = [];
  // Both programs are started alternately, so that other work of the machine slows down both alike.
  for (let run = 0; run < RUNS; run++) {
    emptyStarts.push(await start(emptyProgramArgs));
    starts.push(await start());
  }
  const startTime = median(starts.map(({ toFirstPaint }) => toFirstPaint));
  const emptyStartTime = median(emptyStarts.map(({ toFirstPaint }) => toFirstPaint));
  const ownTime = startTime - emptyStartTime;
  // The largest element is the controller's drawing.
  const drawingTime = median(starts.map(({ toLargestPaint }) => toLargestPaint));
  return [
    { what: 'start to page shown', value: startTime, unit: 'ms' },
    { what: 'of that, caused by the program itself', value: ownTime, unit: 'ms', atMost: 300 },
    { what: "start to the controller's drawing", value: drawingTime, unit: 'ms' },
    { what: 'script before the first page', value: scriptBytes / 1000, unit: 'KB', atMost: 300 },
    { what: 'script of all pages', value: scriptSize(), unit: 'KB', atMost: 1200 },
  ];
}
