import { EventEmitter } from 'node:events';
import { expect, it, vi } from 'vitest';
import { firmwareUpdates } from '../devices/firmware/firmware-updates.ts';
import { tellPage } from '../page/page-channel.ts';
import { windowManager } from './window-manager.ts';

vi.mock('../page/page-channel.ts');
vi.mock('./open-window.ts', () => ({ openWindow: () => window }));

const closed = vi.fn();
const window = Object.assign(new EventEmitter(), {
  loadURL: async () => undefined,
  isFocused: () => true,
  show: () => undefined,
  close() {
    let isKept = false;
    window.emit('close', { preventDefault: () => (isKept = true) });
    if (!isKept) window.emit('closed');
  },
});

it('waits for the last saves also when an update kept the window open before', async () => {
  vi.useFakeTimers();
  const isRunning = vi.spyOn(firmwareUpdates, 'isRunning', 'get').mockReturnValue(false);
  await windowManager.createWindow(closed);
  window.emit('ready-to-show');
  const notices = () => vi.mocked(tellPage).mock.calls.filter(([name]) => name === 'WindowClosingNotice');

  windowManager.closeWindow();
  expect(notices()).toHaveLength(1);
  isRunning.mockReturnValue(true);
  await vi.advanceTimersByTimeAsync(1500);
  expect(closed).not.toHaveBeenCalled();

  isRunning.mockReturnValue(false);
  windowManager.closeWindow();
  expect(notices()).toHaveLength(2);
  expect(closed).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1500);
  expect(closed).toHaveBeenCalledOnce();
});
