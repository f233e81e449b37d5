import { chromium, type Page } from 'playwright-core';
import type { BenchProgram } from '../programs/bench-program.ts';
import { percentile } from './figures.ts';

declare global {
  interface Window {
    frameTimes: number[];
  }
}

/** In a browser of its own. */
export async function openPage({ page: address }: BenchProgram, executablePath: string): Promise<Page> {
  const browser = await chromium.launch({ executablePath });
  const page = await browser.newPage();
  // The tool that runs TypeScript leaves calls of it in functions that are sent to the page.
  await page.addInitScript('globalThis.__name = (value) => value');
  await page.goto(address);
  return page;
}

export const closePage = (page: Page): Promise<void> => page.context().browser()!.close();

function watchFrames(): void {
  const times: number[] = (window.frameTimes = []);
  const next = (time: number): void => {
    if (times !== window.frameTimes) return;
    times.push(time);
    requestAnimationFrame(next);
  };
  requestAnimationFrame(next);
}

/** While the action runs. Each gap counts for the frames that would have fitted into it. */
export async function droppedFrames(page: Page, action: () => Promise<unknown>): Promise<number> {
  await page.evaluate(watchFrames);
  await action();
  const times = await page.evaluate(() => window.frameTimes);
  const gaps = times.slice(1).map((time, index) => time - times[index]!);
  const usual = percentile(gaps, 0.5);
  return gaps.reduce((sum, gap) => sum + Math.round(gap / usual) - 1, 0);
}
