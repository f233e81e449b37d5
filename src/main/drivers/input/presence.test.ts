import { beforeEach, expect, it, vi } from 'vitest';
import { Presence } from './presence.ts';

let heard: string[];
let presence: Presence;
const after = (time: number) => vi.advanceTimersByTime(time);
/** Held in the same way, many times a second. */
function hold(time: number): void {
  for (; time > 0; time -= 10) {
    presence.hear(Uint8Array.of(18, 255));
    after(10);
  }
}

beforeEach(() => {
  vi.useFakeTimers();
  heard = [];
  presence = new Presence({ onSilence: () => heard.push('silent'), onReturn: () => heard.push('back') });
  return () => presence.end();
});

it('notices a short silence, and a long one once more when it is over', () => {
  hold(5000);
  expect(heard).toEqual([]);
  after(1000);
  expect([heard, presence.isSilent]).toEqual([['silent'], true]);
  hold(100);
  expect([heard, presence.isSilent]).toEqual([['silent'], false]);
  after(3_600_000);
  expect(vi.getTimerCount()).toBe(0);
  hold(5000);
  expect(heard).toEqual(['silent', 'silent', 'back']);
});

it('takes none for silent that tells only what changes', () => {
  for (let position = 0; position < 255; position++) {
    presence.hear(Uint8Array.of(18, position));
    after(position < 254 ? 1 : 30_000);
  }
  expect([heard, presence.isSilent]).toEqual([[], false]);
  presence.hear(Uint8Array.of(18, 0));
  after(60_000);
  presence.hear(Uint8Array.of(18, 1));
  expect(heard).toEqual(['back']);
});
