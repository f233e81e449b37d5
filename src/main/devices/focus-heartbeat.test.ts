import { expect, it, vi } from 'vitest';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { focusHeartbeat } from './focus-heartbeat.ts';

it('beats once a second and whenever the focus is reported, but never without focus', () => {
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

it('notifies every listener of a change, even if another one fails', () => {
  const listener = vi.fn();
  const removeFailing = focusHeartbeat.onFocusStatusChanged(() => {
    throw new Error('not my day');
  });
  const remove = focusHeartbeat.onFocusStatusChanged(listener);
  focusHeartbeat.setFocusStatus(true);
  focusHeartbeat.setFocusStatus(true);
  remove();
  removeFailing();
  focusHeartbeat.setFocusStatus(false);
  expect(listener.mock.calls).toEqual([[true]]);
});
