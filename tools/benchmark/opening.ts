import { setTimeout as sleep } from 'node:timers/promises';
import { launchBench } from '../programs/bench-program.ts';
import { percentile, type Figure } from './figures.ts';
import { closePage, openPage } from './page.ts';

const TIMES = 20;
/** Until nothing moves any more. */
const REST = 400;

/** How long it takes from a click until what it opens is drawn. */
async function open([opener, opened]: readonly [string, string]): Promise<number> {
  const begin = performance.now();
  document.querySelector(opener)!.dispatchEvent(new MouseEvent('click', { bubbles: true }));
  const { port1, port2 } = new MessageChannel();
  const turn = (): Promise<unknown> =>
    new Promise((resolve) => {
      port1.onmessage = resolve;
      port2.postMessage(0);
    });
  while (!document.querySelector(opened)) await turn();
  await new Promise(requestAnimationFrame);
  await turn();
  return performance.now() - begin;
}

/** The overview, the page of all keys, and the dialog for one of them with its whole keyboard. */
export async function openingTimes(userData: string, executablePath: string): Promise<Figure[]> {
  const program = (await launchBench({ userData, args: ['--controllers', 'V6'] }))!;
  const page = await openPage(program, executablePath);
  const key = page.locator('[data-key="R1"]');
  await page.getByRole('button', { name: 'Buttons', exact: true }).click();
  await key.click();
  for (const name of ['Advanced Settings', 'Keyboard', 'KB_A'])
    await page.getByRole('dialog').getByRole('button', { name, exact: true }).click();

  const times = { board: [] as number[], page: [] as number[], dialog: [] as number[] };
  for (let time = 0; time < TIMES; time++) {
    times.board.push(await page.evaluate(open, ['.bottom-bar button', '.board'] as const));
    await sleep(REST);
    times.page.push(await page.evaluate(open, ['[data-page="/mapping"]', '.mapping'] as const));
    await sleep(REST);
    times.dialog.push(await page.evaluate(open, ['[data-key="R1"]', '.pad'] as const));
    await page.keyboard.press('Escape');
    await sleep(REST);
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
    figure('opening the overview', times.board, 150),
    figure('opening the page of all keys', times.page, 100),
    figure('opening the dialog for a key, with its keyboard', times.dialog, 50),
  ];
}
