import { expect, it, vi } from 'vitest';
import { vibrationSender, NO_VIBRATION, type Strengths } from './vibration-sender.ts';

it('keeps the motors going while a trigger is pulled, and stops them once', () => {
  vi.useFakeTimers();
  const sent: string[] = [];
  const setStrengths = vibrationSender(40, ({ left, right }: Strengths) => sent.push(`${left} ${right}`));
  const sentWithin = (strengths: Strengths, time: number): string[] => {
    setStrengths(strengths);
    vi.advanceTimersByTime(time);
    return sent.splice(0);
  };
  expect(sentWithin(NO_VIBRATION, 100)).toEqual([]);
  expect(sentWithin({ left: 0, right: 90 }, 39)).toEqual(['0 90']);
  expect(sentWithin({ left: 0, right: 200 }, 41)).toEqual(['0 200', '0 200']);
  expect(sentWithin(NO_VIBRATION, 1000)).toEqual(['0 0']);
  expect(sentWithin(NO_VIBRATION, 1000)).toEqual([]);
  expect(sentWithin({ left: 5, right: 0 }, 0)).toEqual(['5 0']);
});
