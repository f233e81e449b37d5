import { expect, it, vi } from 'vitest';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { focusHeartbeat } from './focus-heartbeat.ts';

it('beats once a second and at every report of focus, but never without focus', () => {
  vi.useFakeTimers();
  const beat = vi.fn();
  deviceEventEmitter.on('profileHeartbeat', beat);
  focusHeartbeat.start();
  vi.advanceTimersByTime(3000);
  expect(beat).toHaveBeenCalledTimes(3);
  expect(focusHeartbeat.setFocusStatus(true)).toBe(false);
  expect(beat).toHaveBeenCalledTimes(4);
  expect(focusHeartbeat.setFocusStatus(false)).toBe(true);
  vi.advanceTimersByTime(3000);
  expect(beat).toHaveBeenCalledTimes(4);
  vi.useRealTimers();
});

it('tells every listener of a change, past one that fails', () => {
  const heard = vi.fn();
  const endFailing = focusHeartbeat.onFocusStatusChanged(() => {
    throw new Error('not my day');
  });
  const end = focusHeartbeat.onFocusStatusChanged(heard);
  focusHeartbeat.setFocusStatus(true);
  focusHeartbeat.setFocusStatus(true);
  end();
  endFailing();
  focusHeartbeat.setFocusStatus(false);
  expect(heard.mock.calls).toEqual([[true]]);
});
