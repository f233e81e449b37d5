import type {} from '#ui/core/platform.ts';
import type { Page } from 'playwright-core';
import { percentile, type Figure } from './figures.ts';

/** The number of changes before the measured ones, since code runs slower at first. */
const WARM_UP = 1000;
const CHANGES = 10_000;

/** Runs in the page. Returns how long changes take from the page's request to the page's replica, in ms. */
function measureRoundTrips(count: number): Promise<number[]> {
  const times: number[] = [];
  const { velkora } = window;
  return new Promise((resolve) => {
    let begin = 0;
    const requestChange = (): void => {
      begin = performance.now();
      const newTitle = `${times.length}`;
      velkora.send('StoreDispatchRequest', { action: 'setPageTitle', payload: newTitle });
    };
    const stopListening = velkora.on('StoreMutationNotice', ({ mutation }) => {
      if (mutation !== 'SET_PAGETITLE') return;
      // The replica already has the change, as its listener was added first.
      times.push(performance.now() - begin);
      if (times.length < count) {
        requestChange();
      } else {
        stopListening();
        resolve(times);
      }
    });
    requestChange();
  });
}

export async function measureStoreDelay(page: Page): Promise<Figure[]> {
  const roundTrips = await page.evaluate(measureRoundTrips, WARM_UP + CHANGES);
  // Half of a round trip is the page's request, and the other half the main side's notice.
  const delays = roundTrips.slice(WARM_UP).map((time) => time / 2);
  const figure = (name: string, share: number): Figure => ({
    what: `store change to the page, ${name}`,
    value: percentile(delays, share),
    unit: 'ms',
    atMost: 2,
  });
  return [figure('median', 0.5), figure('99th percentile', 0.99)];
}
