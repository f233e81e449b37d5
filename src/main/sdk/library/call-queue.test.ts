import { expect, it, vi } from 'vitest';
import { sleep } from '#common/times.ts';
import { CallQueue, ControllerCalls } from './call-queue.ts';

it('lets other controllers go before a silent one, and no longer once that answers again', async () => {
  vi.useFakeTimers();
  const queue = new CallQueue();
  const carriedOut: string[] = [];
  let isSilent = true;
  const callerOf = (name: string, isControllerSilent = () => false) => {
    const calls = new ControllerCalls(queue, async () => {
      carriedOut.push(name);
      await sleep(isControllerSilent() ? 500 : 1);
      return { result: isControllerSilent() ? -12 : 0, blocks: [] };
    });
    return () => void calls.call({ name, types: [], values: [] });
  };
  const [callSilent, callOther] = [callerOf('mute', () => isSilent), callerOf('other')];
  callSilent();
  await vi.advanceTimersByTimeAsync(500);
  for (let count = 0; count < 4; count++) {
    callSilent();
    callOther();
    await vi.advanceTimersByTimeAsync(300);
  }
  expect(carriedOut).toEqual(['mute', 'other', 'other', 'other', 'other']);
  isSilent = false;
  await vi.advanceTimersByTimeAsync(1000);
  expect(carriedOut.slice(5)).toEqual(['mute', 'mute', 'mute', 'mute']);
  vi.useRealTimers();
});
