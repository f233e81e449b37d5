import { expect, it, vi } from 'vitest';
import { sleep } from '#common/times.ts';
import { finishBeforeQuit, noteAnswer, untilFinished } from './before-quit.ts';

it('waits for what has begun, also when it fails, while controllers answer, but not for ever', async () => {
  vi.useFakeTimers();
  expect(untilFinished()).toBeUndefined();
  const ended = vi.fn();
  const waits = async (work: Promise<unknown>, time: number): Promise<void> => {
    finishBeforeQuit(work).catch(() => undefined);
    void untilFinished()!.then(ended);
    await vi.advanceTimersByTimeAsync(time - 1);
    expect(ended).not.toHaveBeenCalled();
    await vi.advanceTimersByTimeAsync(1);
    expect(ended).toHaveBeenCalled();
    expect(untilFinished()).toBeUndefined();
    ended.mockReset();
  };
  await waits(
    sleep(20).then(() => Promise.reject(new Error('unplugged'))),
    20,
  );
  await waits(new Promise(() => undefined), 1500);

  const answers = setInterval(noteAnswer, 1000);
  setTimeout(() => clearInterval(answers), 4500);
  await waits(new Promise(() => undefined), 5500);
  setInterval(noteAnswer, 1000);
  await waits(new Promise(() => undefined), 15_000);
});
