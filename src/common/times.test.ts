import { expect, it, vi } from 'vitest';
import { createBackoff } from './times.ts';

it('leaves more and more time between tries, up to the longest pause', async () => {
  vi.useFakeTimers();
  const pause = createBackoff(100, 300);
  const lengths: number[] = [];
  for (let count = 0; count < 4; count++) {
    const begin = performance.now();
    const over = pause();
    await vi.runAllTimersAsync();
    await over;
    lengths.push(performance.now() - begin);
  }
  expect(lengths).toEqual([100, 200, 300, 300]);
});
