import { setTimeout as sleep } from 'node:timers/promises';
import { launchBench } from '../programs/bench-program.ts';
import { percentile, type Figure } from './figures.ts';
import { closePage, openPage } from './page.ts';

const REPEATS = 20;
/** After this time, all transitions have ended. In milliseconds. */
const SETTLE_TIME = 400;

/** Runs in the page. Clicks an element, and returns how long it takes until what it opens is painted, in ms. */
async function measureClick([opener, opened]: readonly [string, string]): Promise<number> {
  const begin = performance.now();
  document.querySelector(opener)!.dispatchEvent(new MouseEvent('click', { bubbles: true }));
  const { port1, port2 } = new MessageChannel();
  const nextTask = (): Promise<unknown> =>
    new Promise((resolve) => {
      port1.onmessage = resolve;
      port2.postMessage(0);
    });
  while (!document.querySelector(opened)) await nextTask();
  await new Promise(requestAnimationFrame);
  await nextTask();
  return performance.now() - begin;
}

/** Measures how long it takes to open the overview, the page of all keys, and the dialog of a key with its keyboard. */
export async function measureOpening(userData: string, executablePath: string): Promise<Figure[]> {
  const program = (await launchBench({ userData, args: ['--controllers', 'V6'] }))!;
  const page = await openPage(program, executablePath);
  const key = page.locator('[data-key="R1"]');
  await page.getByRole('button', { name: 'Buttons', exact: true }).click();
  await key.click();
  for (const name of ['Advanced Settings', 'Keyboard', 'KB_A'])
    await page.getByRole('dialog').getByRole('button', { name, exact: true }).click();

  const times = { overview: [] as number[], page: [] as number[], dialog: [] as number[] };
  for (let repeat = 0; repeat < REPEATS; repeat++) {
    times.overview.push(await page.evaluate(measureClick, ['.bottom-bar button', '.board'] as const));
    await sleep(SETTLE_TIME);
    times.page.push(await page.evaluate(measureClick, ['[data-page="/mapping"]', '.mapping'] as const));
    await sleep(SETTLE_TIME);
    times.dialog.push(await page.evaluate(measureClick, ['[data-key="R1"]', '.pad'] as const));
    await page.keyboard.press('Escape');
    await sleep(SETTLE_TIME);
  }
  await closePage(page);
  await program.stop();
  const figure = (what: string, values: number[], atMost: number): Figure => ({
    what,
    value: percentile(values, 0.5),
    unit: 'ms',
    atMost,
  });
  return [
    figure('opening the overview', times.overview, 150),
    figure('opening the page of all keys', times.page, 100),
    figure('opening the dialog for a key, with its keyboard', times.dialog, 50),
  ];
}
