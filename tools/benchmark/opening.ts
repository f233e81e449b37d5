import { setTimeout as sleep } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { launchBench } from '../programs/bench-program.ts';
import { median, type Figure } from './figures.ts';
import { closePage, openPage } from './page.ts';

const REPEATS = 20;
/** After this time, in ms, all transitions have ended. */
const SETTLE_TIME = 400;

/** Two selectors: an element to click, and an element that this opens. */
interface Click {
  opener: string;
  opened: string;
}

const overviewClick: Click = { opener: '.bottom-bar button', opened: '.board' };
const allKeysClick: Click = { opener: '[data-page="/mapping"]', opened: '.mapping' };
/** In the dialog for R1, `.pad` is the keyboard. */
const keyDialogClick: Click = { opener: '[data-key="R1"]', opened: '.pad' };

/** Runs in the page. Returns how long it takes from the click until what it opens is painted, in ms. */
async function measureClick({ opener, opened }: Click): Promise<number> {
  const begin = performance.now();
  document.querySelector(opener)!.dispatchEvent(new MouseEvent('click', { bubbles: true }));
  const { port1, port2 } = new MessageChannel();
  /** Waits until the page has done its current work. A timer would wait longer than a message. */
  const nextTask = (): Promise<unknown> =>
    new Promise((resolve) => {
      port1.onmessage = resolve;
      port2.postMessage(0);
    });
  while (!document.querySelector(opened)) await nextTask();
  await new Promise(requestAnimationFrame);
  // The task after a frame runs when the frame has been painted.
  await nextTask();
  return performance.now() - begin;
}

async function mapToKeyboard(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Buttons', exact: true }).click();
  await page.locator('[data-key="R1"]').click();
  for (const name of ['Advanced Settings', 'Keyboard', 'KB_A'])
    await page.getByRole('dialog').getByRole('button', { name, exact: true }).click();
}

export async function measurePageOpening(userData: string, executablePath: string): Promise<Figure[]> {
  const program = await launchBench({ userData, args: ['--controllers', 'V6'] });
  const page = await openPage(program, executablePath);
  // Maps R1 to a key of the keyboard, so that the dialog for R1 shows a keyboard.
  await mapToKeyboard(page);

  const overviewTimes: number[] = [];
  const pageTimes: number[] = [];
  const dialogTimes: number[] = [];
  for (let repeat = 0; repeat < REPEATS; repeat++) {
    overviewTimes.push(await page.evaluate(measureClick, overviewClick));
    await sleep(SETTLE_TIME);
    pageTimes.push(await page.evaluate(measureClick, allKeysClick));
    await sleep(SETTLE_TIME);
    dialogTimes.push(await page.evaluate(measureClick, keyDialogClick));
    await page.keyboard.press('Escape');
    await sleep(SETTLE_TIME);
  }
  await closePage(page);
  await program.stop();
  return [
    { what: 'opening the overview', value: median(overviewTimes), unit: 'ms', atMost: 150 },
    { what: 'opening the page of all keys', value: median(pageTimes), unit: 'ms', atMost: 100 },
    {
      what: 'opening the dialog for a key, with its keyboard',
      value: median(dialogTimes),
      unit: 'ms',
      atMost: 50,
    },
  ];
}
