import type {} from '#ui/core/platform.ts';
import type { Page } from 'playwright-core';
import { percentile, type Figure } from './figures.ts';

const WARM_UP = 1000;
const CHANGES = 10_000;

/**
 * Runs in the page. Changes the store `count` times. Returns how long each change took, in ms: from the page's request
 * through the main side's store to the page's replica.
 */
function roundTrips(count: number): Promise<number[]> {
  const times: number[] = [];
  const { velkora } = window;
  return new Promise((resolve) => {
    let begin = 0;
    const requestChange = (): void => {
      begin = performance.now();
      velkora.send('StoreDispatchRequest', { action: 'setPageTitle', payload: `${times.length}` });
    };
    // The replica has the change by now: its listener was added before this one, so it has run before.
    const stop = velkora.on('StoreMutationNotice', ({ mutation }) => {
      if (mutation !== 'SET_PAGETITLE') return;
      times.push(performance.now() - begin);
      if (times.length < count) return requestChange();
      stop();
      resolve(times);
    });
    requestChange();
  });
}

/** Measures how long a change in the main side's store takes to the page. */
export async function measureStoreDelay(page: Page): Promise<Figure[]> {
  const times = await page.evaluate(roundTrips, WARM_UP + CHANGES);
  // A message takes equally long in both directions.
  const delays = times.slice(WARM_UP).map((time) => time / 2);
  const figure = (name: string, share: number): Figure => ({
    what: `store change to the page, ${name}`,
    value: percentile(delays, share),
    unit: 'ms',
    atMost: 2,
  });
  return [figure('median', 0.5), figure('99th percentile', 0.99)];
}
