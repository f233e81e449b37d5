import { setTimeout as sleep } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import type { BenchProgram } from '../programs/bench-program.ts';
import { controllersOf } from '../programs/controllers.ts';
import { percentile, type Figure } from './figures.ts';
import { countDroppedFrames } from './page.ts';

/** How often the focus is moved. */
const MOVES = 400;
/** How long the sticks are moved, in ms. */
const STICK_TIME = 10_000;

declare global {
  interface Window {
    /** When each new focus was painted, in ms since 1970. Other processes use the same clock. */
    focusTimes: number[];
  }
}

/**
 * Runs in the page. Lays two buttons over it, and notes when each new focus was painted. The wait for the display's
 * next frame is subtracted: however fast the program is, it can be as long as a frame.
 */
function addButtons(): void {
  const button = '<button class="focusable" tabindex="1">Button</button>';
  const style = 'position: fixed; z-index: 99999';
  document.body.insertAdjacentHTML(
    'beforeend',
    `<div id="moves" class="modal-container" style="${style}">${button}${button}</div>`,
  );
  document.querySelector<HTMLElement>('#moves > button')!.focus();
  window.focusTimes = [];
  const painted = new MessageChannel();
  painted.port1.onmessage = ({ data: waited }) =>
    window.focusTimes.push(performance.timeOrigin + performance.now() - waited);
  document.addEventListener('focusin', () => {
    const begin = performance.now();
    requestAnimationFrame(() => painted.port2.postMessage(performance.now() - begin));
  });
}

/** Measures how fast the focus follows the keys of a controller that sends 1000 reports a second. */
export async function measureFocus(program: BenchProgram, page: Page): Promise<Figure[]> {
  const bench = controllersOf(program);
  const [{ id }] = await bench.list();
  const input = (movement: object): Promise<unknown> => bench.input(id, movement);

  await page.evaluate(addButtons);
  const pressTimes: number[] = [];
  for (let move = 0; move < MOVES; move++) {
    const [press, release] = move % 2 ? ['Left', 'Right'] : ['Right', 'Left'];
    await input({ press: [press], release: [release] });
    // The controller sends the press with its next report, which is due now.
    pressTimes.push(performance.timeOrigin + performance.now());
    // Long enough to paint the focus. The random part spreads the presses evenly over the length of a frame.
    await sleep(30 + Math.random() * 17);
  }
  const paintTimes = await page.evaluate(() => window.focusTimes);
  const delays = paintTimes.map((time, move) => time - pressTimes[move]!);

  const dropped = await countDroppedFrames(page, async () => {
    await input({ circle: true });
    await sleep(STICK_TIME);
  });
  await input({ circle: false });

  return [
    { what: 'controller key to drawn focus, median', value: percentile(delays, 0.5), unit: 'ms' },
    {
      what: 'controller key to drawn focus, 99th percentile',
      value: percentile(delays, 0.99),
      unit: 'ms',
      atMost: 16.7,
    },
    { what: 'frames dropped in 10 s of moving sticks', value: dropped, unit: 'frames', atMost: 0 },
  ];
}
