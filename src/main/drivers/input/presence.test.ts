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

it('notices when a controller falls silent, and when it is back', () => {
  hold(5000);
  expect([heard, presence.isSilent]).toEqual([[], false]);
  after(3_600_000);
  expect([heard, presence.isSilent, vi.getTimerCount()]).toEqual([['silent'], true, 0]);
  hold(5000);
  expect([heard, presence.isSilent]).toEqual([['silent', 'back'], false]);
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
