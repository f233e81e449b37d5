import { setTimeout as sleep } from 'node:timers/promises';
import type { Locator, Page } from 'playwright-core';
import { launchBench } from '../programs/bench-program.ts';
import { controllersOf } from '../programs/controllers.ts';
import { percentile, type Figure } from './figures.ts';
import { closePage, countDroppedFrames, openPage } from './page.ts';

/** How many drags are measured until they are saved. */
const DRAGS = 20;
/** How long a handle is dragged to count dropped frames, in ms. */
const LONG_DRAG = 10_000;
/** The page saves an edit if no other one follows within this time, in ms. */
const SAVE_DELAY = 300;
/** How long each report to the controller may take, in ms. */
const REPORT_TIME = 20;

declare global {
  interface Window {
    /** When the pointer moved last, in ms since 1970. Other processes use the same clock. */
    lastMove: number;
  }
}

function noteMoves(): void {
  const note = (): void => void (window.lastMove = performance.timeOrigin + performance.now());
  addEventListener('pointermove', note, true);
}

/** Drags a handle back and forth for `time` ms. It begins to the right, or to the left if the distance is negative. */
async function drag(page: Page, handle: Locator, time: number, distance = 50): Promise<void> {
  await handle.hover();
  const { x, y, width, height } = (await handle.boundingBox())!;
  await page.mouse.down();
  for (const begin = performance.now(); performance.now() < begin + time;) {
    const offset = distance * Math.cos((performance.now() - begin) / 150);
    await page.mouse.move(x + width / 2 + offset, y + height / 2);
  }
  await page.mouse.up();
}

/**
 * Drags a handle several times. Returns how long each drag took from its last movement to the last report that saves
 * it, in ms, and the number of these reports.
 */
async function measureSaving(writes: () => Promise<{ time: number }[]>, page: Page, handle: Locator) {
  const times: number[] = [];
  const counts: number[] = [];
  for (let count = 0; count < DRAGS; count++) {
    const before = (await writes()).length;
    await drag(page, handle, 100 + Math.random() * REPORT_TIME, count % 2 ? -50 : 50);
    await sleep(2 * SAVE_DELAY);
    const sent = (await writes()).slice(before);
    times.push(sent.at(-1)!.time - (await page.evaluate(() => window.lastMove)));
    counts.push(sent.length);
  }
  return { times, counts };
}

/**
 * Measures two drags: that of a stick's dead zone while the stick moves, with 1000 reports a second, and that of a
 * light's colour.
 */
export async function measureSettingsPage(userData: string, executablePath: string): Promise<Figure[]> {
  const program = (await launchBench({ userData, args: ['--controllers', 'V6'] }))!;
  const page = await openPage(program, executablePath);
  await page.getByRole('button', { name: 'Sticks' }).click();
  // Only a slider in a panel counts: the overview, which may still be shown, has others.
  const handle = page.locator('.panel').getByRole('slider').first();
  await handle.waitFor();
  await page.evaluate(noteMoves);

  const bench = controllersOf(program);
  const [{ id }] = await bench.list();
  await bench.input(id, { circle: true });
  const { times, counts } = await measureSaving(() => bench.writes(id), page, handle);
  const dropped = await countDroppedFrames(page, () => drag(page, handle, LONG_DRAG));

  await page.getByRole('button', { name: 'Lights' }).click();
  await page.locator('.bulb > button').first().click();
  const shades = page.locator('.shade-field');
  const droppedWithColour = await countDroppedFrames(page, () => drag(page, shades, LONG_DRAG));

  await closePage(page);
  await program.stop();
  return [
    {
      what: 'end of a drag to its last byte on the controller',
      value: percentile(times, 0.5),
      unit: 'ms',
      atMost: SAVE_DELAY + percentile(counts, 0.5) * REPORT_TIME,
    },
    {
      what: 'frames dropped in a drag of 10 s, with moving sticks',
      value: dropped,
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
