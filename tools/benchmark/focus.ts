import { setTimeout as sleep } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import type { BenchProgram } from '../programs/bench-program.ts';
import { controllersOf } from '../programs/controllers.ts';
import { percentile, type Figure } from './figures.ts';
import { droppedFrames } from './page.ts';

const MOVES = 400;
const STICK_TIME = 10_000;

declare global {
  interface Window {
    /** On the clock that all processes of this machine share. */
    focusTimes: number[];
  }
}

/**
 * Lays two buttons over the page and notes when a new focus was drawn. The wait for the display's next frame is
 * taken off: it is anything up to a whole frame, however quick the program is.
 */
function prepare(): void {
  const button = '<button class="focusable" tabindex="1">Button</button>';
  const style = 'position: fixed; z-index: 99999';
  document.body.insertAdjacentHTML(
    'beforeend',
    `<div id="moves" class="modal-container" style="${style}">${button}${button}</div>`,
  );
  document.querySelector<HTMLElement>('#moves > button')!.focus();
  window.focusTimes = [];
  const drawn = new MessageChannel();
  drawn.port1.onmessage = ({ data: waited }) =>
    window.focusTimes.push(performance.timeOrigin + performance.now() - waited);
  document.addEventListener('focusin', () => {
    const begin = performance.now();
    requestAnimationFrame(() => drawn.port2.postMessage(performance.now() - begin));
  });
}

/** The program is driven by a controller that sends a thousand reports a second. */
export async function focus(program: BenchProgram, page: Page): Promise<Figure[]> {
  const bench = controllersOf(program);
  const [{ id }] = await bench.list();
  const input = (movement: object): Promise<unknown> => bench.input(id, movement);

  await page.evaluate(prepare);
  const begins: number[] = [];
  for (let move = 0; move < MOVES; move++) {
    const [press, release] = move % 2 ? ['Left', 'Right'] : ['Right', 'Left'];
    await input({ press: [press], release: [release] });
    // The report that leaves now carries it.
    begins.push(performance.timeOrigin + performance.now());
    // Long enough for it to be drawn, and at any moment of a frame.
    await sleep(30 + Math.random() * 17);
  }
  const shown = await page.evaluate(() => window.focusTimes);
  const delays = shown.map((time, move) => time - begins[move]!);

  const dropped = await droppedFrames(page, async () => {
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
