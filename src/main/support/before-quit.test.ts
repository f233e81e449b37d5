import { expect, it, vi } from 'vitest';
import { sleep } from '#common/times.ts';
import { finishBeforeQuit, noteControllerReply, untilWorkFinished } from './before-quit.ts';

it('still waits for work that has begun during an earlier wait', async () => {
  void finishBeforeQuit(sleep(10));
  const firstWait = untilWorkFinished();
  const laterWork = finishBeforeQuit(sleep(20));
  await firstWait;
  expect(untilWorkFinished()).toBeInstanceOf(Promise);
  await laterWork;
});

it('waits until all work has ended or failed, and for endless work only as long as controllers reply', async () => {
  vi.useFakeTimers();
  expect(untilWorkFinished()).toBeUndefined();
  const ended = vi.fn();
  const expectWait = async (work: Promise<unknown>, time: number): Promise<void> => {
    finishBeforeQuit(work).catch(() => undefined);
    void untilWorkFinished()!.then(ended);
    await vi.advanceTimersByTimeAsync(time - 1);
    expect(ended).not.toHaveBeenCalled();
    await vi.advanceTimersByTimeAsync(1);
    expect(ended).toHaveBeenCalled();
    expect(untilWorkFinished()).toBeUndefined();
    ended.mockReset();
  };
  await expectWait(
    sleep(20).then(() => Promise.reject(new Error('unplugged'))),
    20,
  );
  await expectWait(new Promise(() => undefined), 1500);

  const replies = setInterval(noteControllerReply, 1000);
  setTimeout(() => clearInterval(replies), 4500);
  await expectWait(new Promise(() => undefined), 5500);
  setInterval(noteControllerReply, 1000);
  await expectWait(new Promise(() => undefined), 15_000);
});
