import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { Commands } from './commands.ts';

const REFUSALS = 3;

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it('retries a command until it is accepted, or replaced by a newer one of its kind', async () => {
  const commands = new Commands();
  const sent: string[] = [];
  const acceptedAfter = (refusals: number, name: string) => async () => {
    sent.push(name);
    return refusals-- <= 0;
  };
  const start = commands.send('motors', acceptedAfter(Infinity, 'start'));
  const lights = commands.send('lights', acceptedAfter(REFUSALS, 'lights'));
  await vi.advanceTimersByTimeAsync(10);
  const stop = commands.send('motors', acceptedAfter(1, 'stop'));
  await vi.runAllTimersAsync();
  expect(await Promise.all([start, stop, lights])).toEqual([false, true, true]);
  expect(sent.filter((name) => name !== 'lights')).toEqual(['start', 'stop', 'stop']);
  expect(sent.filter((name) => name === 'lights')).toHaveLength(REFUSALS + 1);
});

it.each([
  ['four times', false, 4],
  ['once if repeating it would restart something', true, 1],
])('sends a command without a reply %s, after all refusals', async (_, mustNotArriveTwice, times) => {
  const refusals = [false, false];
  const trySending = vi.fn(async () => refusals.pop());
  const accepted = new Commands().send('macro', trySending, { mustNotArriveTwice });
  await vi.runAllTimersAsync();
  expect(await accepted).toBe(true);
  expect(trySending).toHaveBeenCalledTimes(2 + times);
});

it('retries a command until a sleeping controller is awake', async () => {
  let isAsleep = true;
  const trySending = vi.fn(async () => undefined);
  const accepted = new Commands(() => isAsleep).send('motors', trySending);
  await vi.advanceTimersByTimeAsync(60_000);
  isAsleep = false;
  trySending.mockClear();
  await vi.runAllTimersAsync();
  expect(await accepted).toBe(true);
  expect(trySending).toHaveBeenCalledTimes(4);
});

it('keeps commands of one kind in order, and stops retrying when the driver ends', async () => {
  const commands = new Commands();
  const arrived: number[] = [];
  const acceptIn = (time: number, value: number) => async () => {
    await new Promise((resolve) => setTimeout(resolve, time));
    return arrived.push(value) > 0;
  };
  void commands.send('motors', acceptIn(100, 255));
  await vi.advanceTimersByTimeAsync(10);
  void commands.send('motors', acceptIn(1, 0));
  await vi.advanceTimersByTimeAsync(200);
  expect(arrived).toEqual([255, 0]);

  const refused = commands.send('motors', async () => false);
  await vi.advanceTimersByTimeAsync(100);
  commands.end();
  expect(await refused).toBe(false);
  await commands.settled();
});
