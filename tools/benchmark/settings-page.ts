import { setTimeout as sleep } from 'node:timers/promises';
import type { Locator, Page } from 'playwright-core';
import { launchBench } from '../programs/bench-program.ts';
import { controllersOf } from '../programs/controllers.ts';
import { percentile, type Figure } from './figures.ts';
import { closePage, droppedFrames, openPage } from './page.ts';

const DRAGS = 20;
const LONG_DRAG = 10_000;
/** The program waits so long for the next edit. */
const PAUSE = 300;
/** Each report to the controller may take so long. */
const REPORT = 20;

declare global {
  interface Window {
    /** On the clock that all processes of this machine share. */
    lastMove: number;
  }
}

function noteMoves(): void {
  const note = (): void => void (window.lastMove = performance.timeOrigin + performance.now());
  addEventListener('pointermove', note, true);
}

/** Drags it to and fro for so long, beginning to the right or, with a negative distance, to the left. */
async function drag(page: Page, handle: Locator, time: number, distance = 50): Promise<void> {
  await handle.hover();
  const { x, y, width, height } = (await handle.boundingBox())!;
  await page.mouse.down();
  for (const begin = performance.now(); performance.now() < begin + time;) {
    const way = distance * Math.cos((performance.now() - begin) / 150);
    await page.mouse.move(x + width / 2 + way, y + height / 2);
  }
  await page.mouse.up();
}

/** From the last movement to the last report that brings it to the controller, and how many there are. */
async function saveTimes(writes: () => Promise<{ time: number }[]>, page: Page, handle: Locator) {
  const times: number[] = [];
  const counts: number[] = [];
  for (let count = 0; count < DRAGS; count++) {
    const before = (await writes()).length;
    await drag(page, handle, 100 + Math.random() * REPORT, count % 2 ? -50 : 50);
    await sleep(2 * PAUSE);
    const sent = (await writes()).slice(before);
    times.push(sent.at(-1)!.time - (await page.evaluate(() => window.lastMove)));
    counts.push(sent.length);
  }
  return { times, counts };
}

/** A stick's dead zone is dragged while the stick moves, with a thousand reports a second, and then a light's colour. */
export async function settingsPage(userData: string, executablePath: string): Promise<Figure[]> {
  const program = (await launchBench({ userData, args: ['--controllers', 'V6'] }))!;
  const page = await openPage(program, executablePath);
  await page.getByRole('button', { name: 'Sticks' }).click();
  // The overview that it comes from has sliders, too.
  const handle = page.locator('.panel').getByRole('slider').first();
  await handle.waitFor();
  await page.evaluate(noteMoves);

  const bench = controllersOf(program);
  const [{ id }] = await bench.list();
  await bench.input(id, { circle: true });
  const { times, counts } = await saveTimes(() => bench.writes(id), page, handle);
  const dropped = await droppedFrames(page, () => drag(page, handle, LONG_DRAG));

  await page.getByRole('button', { name: 'Lights' }).click();
  await page.locator('.bulb > button').first().click();
  const shades = page.locator('.shade-field');
  const droppedInColours = await droppedFrames(page, () => drag(page, shades, LONG_DRAG));

  await closePage(page);
  await program.stop();
  return [
    {
      what: 'end of a drag to its last byte on the controller',
      value: percentile(times, 0.5),
      unit: 'ms',
      atMost: PAUSE + percentile(counts, 0.5) * REPORT,
    },
    {
      what: 'frames dropped in a drag of 10 s, with moving sticks',
      value: dropped,
      unit: 'frames',
      atMost: 0,
    },
    {
      what: 'frames dropped while a colour is dragged for 10 s',
      value: droppedInColours,
      unit: 'frames',
      atMost: 0,
    },
  ];
}
