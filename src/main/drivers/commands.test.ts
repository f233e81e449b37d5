import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { Commands } from './commands.ts';

const RELUCTANT = 3;

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it('tells a command again until it is taken, or a newer one of its kind has come', async () => {
  const commands = new Commands();
  const sent: string[] = [];
  const sending = (name: string, refusals: number) => async () => {
    sent.push(name);
    return refusals-- <= 0;
  };
  const begin = commands.tell('motors', sending('begin', Infinity));
  const lights = commands.tell('lights', sending('lights', RELUCTANT));
  await vi.advanceTimersByTimeAsync(10);
  const end = commands.tell('motors', sending('end', 1));
  await vi.runAllTimersAsync();
  expect(await Promise.all([begin, end, lights])).toEqual([false, true, true]);
  expect(sent.filter((name) => name !== 'lights')).toEqual(['begin', 'end', 'end']);
  expect(sent.filter((name) => name === 'lights')).toHaveLength(RELUCTANT + 1);
});

it.each([
  ['four times', false, 4],
  ['once if it would begin anew', true, 1],
])('tells a controller without a word %s, after all refusals', async (_, beginsAnew, times) => {
  const answers = [false, false];
  const send = vi.fn(async () => answers.pop());
  const told = new Commands().tell('macro', send, beginsAnew);
  await vi.runAllTimersAsync();
  expect(await told).toBe(true);
  expect(send).toHaveBeenCalledTimes(2 + times);
});

it('tells a sleeping controller until it is awake', async () => {
  let isAsleep = true;
  const send = vi.fn(async () => undefined);
  const told = new Commands(() => isAsleep).tell('motors', send);
  await vi.advanceTimersByTimeAsync(60_000);
  isAsleep = false;
  send.mockClear();
  await vi.runAllTimersAsync();
  expect(await told).toBe(true);
  expect(send).toHaveBeenCalledTimes(4);
});

it('lets none overtake another of its kind, and ends with its controller', async () => {
  const commands = new Commands();
  const arrived: number[] = [];
  const slowly = (value: number, time: number) => async () => {
    await new Promise((resolve) => setTimeout(resolve, time));
    return arrived.push(value) > 0;
  };
  void commands.tell('motors', slowly(255, 100));
  await vi.advanceTimersByTimeAsync(10);
  void commands.tell('motors', slowly(0, 1));
  await vi.advanceTimersByTimeAsync(200);
  expect(arrived).toEqual([255, 0]);

  const silent = commands.tell('motors', async () => false);
  await vi.advanceTimersByTimeAsync(100);
  commands.end();
  expect(await silent).toBe(false);
  await commands.settled();
});
