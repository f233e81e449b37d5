import { chromium, type Page } from 'playwright-core';
import type { BenchProgram } from '../programs/bench-program.ts';
import { median } from './figures.ts';

declare global {
  interface Window {
    /** When the page showed each frame since the last call of `watchFrames`, in ms. */
    frameTimes: number[];
  }
}

export async function openPage({ page: address }: BenchProgram, executablePath: string): Promise<Page> {
  const browser = await chromium.launch({ executablePath });
  const page = await browser.newPage();
  // The package that runs TypeScript inserts calls of this function, also into functions that run in the page.
  await page.addInitScript('globalThis.__name = (value) => value');
  await page.goto(address);
  return page;
}

/** Closes the page and its browser, which `openPage` has started only for this page. */
export const closePage = (page: Page): Promise<void> => page.context().browser()!.close();

/** Runs in the page. From now on, adds the time of each frame to `frameTimes`. Another call starts a new list. */
function watchFrames(): void {
  const times: number[] = [];
  window.frameTimes = times;
  const noteFrame = (time: number): void => {
    const isReplaced = window.frameTimes !== times;
    if (isReplaced) return;
    times.push(time);
    requestAnimationFrame(noteFrame);
  };
  requestAnimationFrame(noteFrame);
}

/** Counts the frames that the page drops while the action runs. */
export async function countDroppedFrames(page: Page, action: () => Promise<unknown>): Promise<number> {
  await page.evaluate(watchFrames);
  await action();
  const times = await page.evaluate(() => window.frameTimes);
  const intervals = times.slice(1).map((time, index) => time - times[index]!);
  const usualInterval = median(intervals);
  // Three times the usual interval means two dropped frames. After a frame that is only late, the short interval counts
  // as -1.
  const droppedFrames = intervals.map((interval) => Math.round(interval / usualInterval) - 1);
  return droppedFrames.reduce((sum, count) => sum + count, 0);
}
