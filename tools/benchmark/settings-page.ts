import { setTimeout as sleep } from 'node:timers/promises';
import type { Locator, Page } from 'playwright-core';
import { launchBench } from '../programs/bench-program.ts';
import { controllersOf } from '../programs/controllers.ts';
import { median, type Figure } from './figures.ts';
import { closePage, countDroppedFrames, openPage } from './page.ts';

const DRAGS = 20;
/** The duration of a long drag, in ms. */
const LONG_DRAG = 10_000;
/** The page saves an edit if no other one follows within this time, in ms. */
const SAVE_DELAY = 300;
/** How long the program may take to send a report to the controller, in ms. */
const REPORT_TIME = 20;
/** How far a drag moves the pointer to each side, in px. */
const DISTANCE = 50;

declare global {
  interface Window {
    /** When the pointer moved last, in ms since 1970. Other processes use the same clock. */
    lastMove: number;
  }
}

/** Runs in the page, and keeps `lastMove` up to date from then on. */
function watchMoves(): void {
  const noteMove = (): void => {
    window.lastMove = performance.timeOrigin + performance.now();
  };
  addEventListener('pointermove', noteMove, true);
}

/** Drags a handle back and forth for `duration` ms. A short drag ends on the side where it began. */
async function drag(
  page: Page,
  handle: Locator,
  duration: number,
  firstSide: 'right' | 'left' = 'right',
): Promise<void> {
  await handle.hover();
  const { x, y, width, height } = (await handle.boundingBox())!;
  const [middleX, middleY] = [x + width / 2, y + height / 2];
  const distance = firstSide === 'right' ? DISTANCE : -DISTANCE;
  await page.mouse.down();
  const begin = performance.now();
  while (performance.now() < begin + duration) {
    // A cosine swings from one side to the other: with this divisor, in about half a second.
    const offset = distance * Math.cos((performance.now() - begin) / 150);
    await page.mouse.move(middleX + offset, middleY);
  }
  await page.mouse.up();
}

/**
 * Returns the time from the end of each drag to the last report that saved it, and the number of its reports. The page
 * must already run `watchMoves`.
 */
async function measureSaving(page: Page, handle: Locator, readReports: () => Promise<{ time: number }[]>) {
  const saveTimes: number[] = [];
  const reportCounts: number[] = [];
  for (let index = 0; index < DRAGS; index++) {
    const countBefore = (await readReports()).length;
    // The random part spreads the ends of the drags over the time that a report takes.
    const randomDuration = 100 + Math.random() * REPORT_TIME;
    // Each drag ends somewhere else than the one before, so that there is something to save.
    await drag(page, handle, randomDuration, index % 2 ? 'left' : 'right');
    await sleep(2 * SAVE_DELAY);
    const newReports = (await readReports()).slice(countBefore);
    const lastMove = await page.evaluate(() => window.lastMove);
    saveTimes.push(newReports.at(-1)!.time - lastMove);
    reportCounts.push(newReports.length);
  }
  return { saveTimes, reportCounts };
}

export async function measureSettingsPage(userData: string, executablePath: string): Promise<Figure[]> {
  const program = await launchBench({ userData, args: ['--controllers', 'V6'] });
  const page = await openPage(program, executablePath);
  await page.getByRole('button', { name: 'Sticks' }).click();
  // The overview, which may still be shown, also has sliders, but not in panels.
  const handle = page.locator('.panel').getByRole('slider').first();
  await handle.waitFor();
  await page.evaluate(watchMoves);

  const controllers = controllersOf(program);
  const [{ id }] = await controllers.list();
  await controllers.input(id, { circle: true });
  const { saveTimes, reportCounts } = await measureSaving(page, handle, () => controllers.writes(id));
  const droppedFrames = await countDroppedFrames(page, () => drag(page, handle, LONG_DRAG));

  await page.getByRole('button', { name: 'Lights' }).click();
  await page.locator('.bulb > button').first().click();
  const colourField = page.locator('.shade-field');
  const droppedWithColour = await countDroppedFrames(page, () => drag(page, colourField, LONG_DRAG));

  await closePage(page);
  await program.stop();
  return [
    {
      what: 'end of a drag to its last byte on the controller',
      value: median(saveTimes),
      unit: 'ms',
      atMost: SAVE_DELAY + median(reportCounts) * REPORT_TIME,
    },
    {
      what: 'frames dropped in a drag of 10 s, with moving sticks',
      value: droppedFrames,
      unit: 'frames',
      atMost: 0,
    },
    {
      what: 'frames dropped while a colour is dragged for 10 s',
      value: droppedWithColour,
      unit: 'frames',
      atMost: 0,
    },
  ];
}
