import { expect, it, vi } from 'vitest';
import { sleep } from '#common/times.ts';
import { CallQueue } from './call-queue.ts';

it('lets others pass a silent controller, but not keep it waiting once it answers again', async () => {
  vi.useFakeTimers();
  const queue = new CallQueue();
  const carriedOut: string[] = [];
  let isSilent = true;
  const entranceFor = (name: string, isMute = () => false) => {
    const enter = queue.entranceFor(async () => {
      carriedOut.push(name);
      await sleep(isMute() ? 500 : 1);
      return { result: isMute() ? -12 : 0, blocks: [] };
    });
    return () => void enter({ name, types: [], values: [] });
  };
  const [mute, other] = [entranceFor('mute', () => isSilent), entranceFor('other')];
  mute();
  await vi.advanceTimersByTimeAsync(500);
  for (let count = 0; count < 4; count++) {
    mute();
    other();
    await vi.advanceTimersByTimeAsync(300);
  }
  expect(carriedOut).toEqual(['mute', 'other', 'other', 'other', 'other']);
  isSilent = false;
  await vi.advanceTimersByTimeAsync(1000);
  expect(carriedOut.slice(5)).toEqual(['mute', 'mute', 'mute', 'mute']);
  vi.useRealTimers();
});
