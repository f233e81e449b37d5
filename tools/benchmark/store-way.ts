import type {} from '#ui/core/platform.ts';
import type { Page } from 'playwright-core';
import { percentile, type Figure } from './figures.ts';

const WARM_UP = 1000;
const CHANGES = 10_000;

/** From the page's wish, through the main side's commit, until the page's own copy holds the change. */
function roundTrips(count: number): Promise<number[]> {
  const times: number[] = [];
  const { velkora } = window;
  return new Promise((resolve) => {
    let begin = 0;
    const next = (): void => {
      begin = performance.now();
      velkora.send('StoreDispatchRequest', { action: 'setPageTitle', payload: `${times.length}` });
    };
    // Listeners run in the order in which they were added: the page's store has applied it before.
    const stop = velkora.on('StoreMutationNotice', ({ mutation }) => {
      if (mutation !== 'SET_PAGETITLE') return;
      times.push(performance.now() - begin);
      if (times.length < count) return next();
      stop();
      resolve(times);
    });
    next();
  });
}

export async function storeWay(page: Page): Promise<Figure[]> {
  const times = await page.evaluate(roundTrips, WARM_UP + CHANGES);
  // The way back is as long as the way there.
  const ways = times.slice(WARM_UP).map((time) => time / 2);
  const figure = (name: string, share: number): Figure => ({
    what: `store change to the page, ${name}`,
    value: percentile(ways, share),
    unit: 'ms',
    atMost: 2,
  });
  return [figure('median', 0.5), figure('99th percentile', 0.99)];
}
