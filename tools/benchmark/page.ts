import { chromium, type Page } from 'playwright-core';
import type { BenchProgram } from '../programs/bench-program.ts';
import { percentile } from './figures.ts';

declare global {
  interface Window {
    /** When the page showed each frame, in ms. */
    frameTimes: number[];
  }
}

/** Opens the program's page in a new browser. */
export async function openPage({ page: address }: BenchProgram, executablePath: string): Promise<Page> {
  const browser = await chromium.launch({ executablePath });
  const page = await browser.newPage();
  // The package that runs TypeScript inserts calls of `__name` into functions, also into those that run in the page.
  await page.addInitScript('globalThis.__name = (value) => value');
  await page.goto(address);
  return page;
}

export const closePage = (page: Page): Promise<void> => page.context().browser()!.close();

/** Runs in the page. Fills `frameTimes` until it is called again. */
function watchFrames(): void {
  const times: number[] = (window.frameTimes = []);
  const next = (time: number): void => {
    if (times !== window.frameTimes) return;
    times.push(time);
    requestAnimationFrame(next);
  };
  requestAnimationFrame(next);
}

/** Counts the frames that the page drops while the action runs: those that would have fitted into the gaps. */
export async function countDroppedFrames(page: Page, action: () => Promise<unknown>): Promise<number> {
  await page.evaluate(watchFrames);
  await action();
  const times = await page.evaluate(() => window.frameTimes);
  const gaps = times.slice(1).map((time, index) => time - times[index]!);
  const usualGap = percentile(gaps, 0.5);
  return gaps.reduce((sum, gap) => sum + Math.round(gap / usualGap) - 1, 0);
}
