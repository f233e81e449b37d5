import { beforeEach, expect, it, vi } from 'vitest';
import { firmwareUpdates } from '../devices/firmware/firmware-updates.ts';
import { focusHeartbeat } from '../devices/focus-heartbeat.ts';
import { appStore } from '../store/app-store.ts';
import { WindowFocus } from './window-focus.ts';

let focus: WindowFocus;

beforeEach(() => {
  vi.useFakeTimers();
  focusHeartbeat.setFocusStatus(true);
  focus = new WindowFocus();
});

/** Whether the controllers are still kept awake after so many milliseconds. */
function awakeAfter(delay: number): boolean {
  vi.advanceTimersByTime(delay);
  return focusHeartbeat.isFocused();
}

it('lets the controllers sleep only after a whole second without focus', () => {
  focus.focusStatusChanged(false);
  expect(appStore.state.AppModel.focused).toBe(false);
  expect(awakeAfter(600)).toBe(true);
  focus.focusStatusChanged(true);
  expect(awakeAfter(5000)).toBe(true);

  focus.focusStatusChanged(false);
  expect(awakeAfter(999)).toBe(true);
  focus.focusStatusChanged(false);
  expect(awakeAfter(1)).toBe(false);
  focus.focusStatusChanged(true);
  expect(awakeAfter(0)).toBe(true);
});

it('waits two seconds during a firmware update', () => {
  vi.spyOn(firmwareUpdates, 'isRunning', 'get').mockReturnValueOnce(true);
  focus.focusStatusChanged(false);
  expect(awakeAfter(1999)).toBe(true);
  expect(awakeAfter(1)).toBe(false);
});

it('updates only the store while `isKeepHeartbeat` is set', () => {
  focus.isKeepHeartbeat = true;
  focus.focusStatusChanged(false);
  expect(appStore.state.AppModel.focused).toBe(false);
  expect(awakeAfter(5000)).toBe(true);
  focus.isKeepHeartbeat = false;
  focus.focusStatusChanged(false);
  expect(awakeAfter(1000)).toBe(false);
});

it('wakes the controllers again with the next window', () => {
  focus.windowClosed();
  expect(awakeAfter(0)).toBe(false);
  focus.focusStatusChanged(true);
  expect(awakeAfter(0)).toBe(true);
});
