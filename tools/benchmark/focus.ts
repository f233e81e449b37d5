import { setTimeout as sleep } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import type { BenchProgram } from '../programs/bench-program.ts';
import { controllersOf } from '../programs/controllers.ts';
import { median, percentile, type Figure } from './figures.ts';
import { countDroppedFrames } from './page.ts';

const FOCUS_MOVES = 400;

declare global {
  interface Window {
    /** When each new focus was painted, in ms since 1970. Other processes use the same clock. */
    focusTimes: number[];
  }
}

/** Runs in the page. Adds a dialog with two buttons, between which a controller can move the focus. */
function addButtons(): void {
  // By these classes, the program recognises dialogs and what can have the focus.
  const button = '<button class="focusable" tabindex="1">Button</button>';
  const style = 'position: fixed; z-index: 99999';
  document.body.insertAdjacentHTML(
    'beforeend',
    `<div id="focus-benchmark" class="modal-container" style="${style}">${button}${button}</div>`,
  );
  document.querySelector<HTMLElement>('#focus-benchmark > button')!.focus();
}

/**
 * Runs in the page. Notes when each new focus is painted. The wait for the display's next frame is subtracted, as the
 * program can't shorten it.
 */
function watchFocus(): void {
  window.focusTimes = [];
  // A message that is sent in the callback of an animation frame arrives after that frame has been painted.
  const afterPaint = new MessageChannel();
  afterPaint.port1.onmessage = ({ data: waitForFrame }) => {
    const paintTime = performance.timeOrigin + performance.now();
    window.focusTimes.push(paintTime - waitForFrame);
  };
  document.addEventListener('focusin', () => {
    const focusTime = performance.now();
    requestAnimationFrame(() => afterPaint.port2.postMessage(performance.now() - focusTime));
  });
}

export async function measureFocus(program: BenchProgram, page: Page): Promise<Figure[]> {
  const controllers = controllersOf(program);
  const [{ id }] = await controllers.list();
  const input = (movement: object): Promise<unknown> => controllers.input(id, movement);

  await page.evaluate(addButtons);
  await page.evaluate(watchFocus);
  const pressTimes: number[] = [];
  for (let move = 0; move < FOCUS_MOVES; move++) {
    const [press, release] = move % 2 ? ['Left', 'Right'] : ['Right', 'Left'];
    await input({ press: [press], release: [release] });
    // The delay is measured from here, as the controller has just reported the press.
    pressTimes.push(performance.timeOrigin + performance.now());
    // This pause is long enough to paint the focus. Its random part spreads the presses over the length of a frame.
    await sleep(30 + Math.random() * 17);
  }
  const paintTimes = await page.evaluate(() => window.focusTimes);
  const delays = paintTimes.map((time, move) => time - pressTimes[move]!);

  const droppedFrames = await countDroppedFrames(page, async () => {
    await input({ circle: true });
    await sleep(10_000);
  });
  await input({ circle: false });

  return [
    { what: 'controller key to drawn focus, median', value: median(delays), unit: 'ms' },
    {
      what: 'controller key to drawn focus, 99th percentile',
      value: percentile(delays, 0.99),
      unit: 'ms',
      atMost: 16.7,
    },
    { what: 'frames dropped in 10 s of moving sticks', value: droppedFrames, unit: 'frames', atMost: 0 },
  ];
}
