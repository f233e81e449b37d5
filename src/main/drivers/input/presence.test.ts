import { beforeEach, expect, it, vi } from 'vitest';
import { Presence } from './presence.ts';

let events: string[];
let presence: Presence;
const wait = (time: number) => vi.advanceTimersByTime(time);
/** Sends the same report every 10 ms, as a controller does that nobody touches. */
function holdStill(time: number): void {
  for (; time > 0; time -= 10) {
    presence.noteReport(Uint8Array.of(18, 255));
    wait(10);
  }
}

beforeEach(() => {
  vi.useFakeTimers();
  events = [];
  presence = new Presence({ onSilence: () => events.push('silent'), onReturn: () => events.push('back') });
  return () => presence.end();
});

it('notices when a controller falls silent, and when it is back', () => {
  holdStill(5000);
  expect([events, presence.isSilent]).toEqual([[], false]);
  wait(3_600_000);
  expect([events, presence.isSilent, vi.getTimerCount()]).toEqual([['silent'], true, 0]);
  holdStill(5000);
  expect([events, presence.isSilent]).toEqual([['silent', 'back'], false]);
});

it('does not take a controller for silent that only sends changes', () => {
  for (let position = 0; position < 255; position++) {
    presence.noteReport(Uint8Array.of(18, position));
    wait(position < 254 ? 1 : 30_000);
  }
  expect([events, presence.isSilent]).toEqual([[], false]);
  presence.noteReport(Uint8Array.of(18, 0));
  wait(60_000);
  presence.noteReport(Uint8Array.of(18, 1));
  expect(events).toEqual(['back']);
});
