import { expect, it, vi } from 'vitest';
import { followStrengths, REST, type Strengths } from './try-out.ts';

it('keeps the motors going while a trigger is pulled, and stops them once', () => {
  vi.useFakeTimers();
  const told: string[] = [];
  const follow = followStrengths(40, ({ left, right }: Strengths) => told.push(`${left} ${right}`));
  const after = (strengths: Strengths, time: number): string[] => {
    follow(strengths);
    vi.advanceTimersByTime(time);
    return told.splice(0);
  };
  expect(after(REST, 100)).toEqual([]);
  expect(after({ left: 0, right: 90 }, 39)).toEqual(['0 90']);
  expect(after({ left: 0, right: 200 }, 41)).toEqual(['0 200', '0 200']);
  expect(after(REST, 1000)).toEqual(['0 0']);
  expect(after(REST, 1000)).toEqual([]);
  expect(after({ left: 5, right: 0 }, 0)).toEqual(['5 0']);
});
