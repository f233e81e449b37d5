import { spawn, type ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import { readdirSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { chromium } from 'playwright-core';
import { quietFlags } from '../../bench/desktop/chromium.ts';
import { launchBench } from '../programs/bench-program.ts';
import { appFolder } from '../project.ts';
import { percentile, type Figure } from './figures.ts';

const RUNS = 9;

/** Resolves with the moment, on the clock that all processes of this machine share. */
const firstPicture = (): Promise<number> =>
  new Promise((resolve) => {
    const observer = new PerformanceObserver((list) => {
      const [paint] = list.getEntriesByName('first-contentful-paint');
      if (paint) resolve(performance.timeOrigin + paint.startTime);
    });
    observer.observe({ type: 'paint', buffered: true });
  });

/** Started by hand, as the bench starts its window: a test driver would add its own preparations. */
function openWindow(program: string, profile: string, address: string): ChildProcess {
  const flags = ['--headless', '--remote-debugging-port=0', `--user-data-dir=${profile}`, ...quietFlags];
  return spawn(program, [...flags, address], { stdio: ['ignore', 'ignore', 'pipe'] });
}

async function whenShown(window: ChildProcess): Promise<number> {
  for await (const line of createInterface(window.stderr!)) {
    const [inspector] = /ws:\S+/.exec(line) ?? [];
    if (!inspector) continue;
    const browser = await chromium.connectOverCDP(inspector);
    const page = browser.contexts()[0]!.pages()[0]!;
    return page.evaluate(firstPicture);
  }
  throw new Error('Chromium did not start');
}

async function startOnce(userData: string, executablePath: string): Promise<number> {
  const begin = performance.timeOrigin + performance.now();
  const program = await launchBench({ userData });
  const window = openWindow(executablePath, join(userData, 'chromium'), program!.page);
  const shown = await whenShown(window);
  window.kill();
  await Promise.all([once(window, 'exit'), program!.stop()]);
  return shown - begin;
}

function scriptSize(): number {
  const folder = join(appFolder, 'assets');
  const scripts = readdirSync(folder).filter((name) => name.endsWith('.js'));
  return scripts.reduce((sum, name) => sum + statSync(join(folder, name)).size, 0) / 1000;
}

export async function startTime(userData: string, executablePath: string): Promise<Figure[]> {
  await startOnce(userData, executablePath);
  const times = [];
  for (let run = 0; run < RUNS; run++) times.push(await startOnce(userData, executablePath));
  return [
    { what: 'start to page shown', value: percentile(times, 0.5), unit: 'ms', atMost: 1000 },
    { what: 'script of the page', value: scriptSize(), unit: 'KB', atMost: 1200 },
  ];
}
