import { EventEmitter } from 'node:events';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { finishDrivers } from '../devices/live-drivers.ts';
import { firmwareUpdates } from '../devices/firmware/firmware-updates.ts';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { onRequest, tellPage } from '../page/page-channel.ts';
import { registerWindowRequests, windowManager } from './window-manager.ts';

vi.mock('../page/page-channel.ts');
vi.mock('../devices/live-drivers.ts');
vi.mock('./open-window.ts', () => ({ openWindow: () => window }));

const closed = vi.fn();
const window = Object.assign(new EventEmitter(), {
  webContents: new EventEmitter(),
  loadURL: vi.fn(async () => undefined),
  isFocused: () => true,
  isMinimized: () => false,
  focus: () => undefined,
  show: () => undefined,
  close() {
    let isKept = false;
    window.emit('close', { preventDefault: () => (isKept = true) });
    if (!isKept) window.emit('closed');
  },
});

registerWindowRequests();
const [, closeRequest] = vi.mocked(onRequest).mock.calls.find(([name]) => name === 'WindowCloseRequest')!;
const request = async (): Promise<void> => {
  closeRequest(undefined, {} as never);
  await vi.advanceTimersByTimeAsync(100);
};
const isRunning = vi.spyOn(firmwareUpdates, 'isRunning', 'get');

beforeEach(async () => {
  vi.useFakeTimers();
  vi.clearAllMocks();
  window.removeAllListeners();
  window.webContents.removeAllListeners();
  isRunning.mockReturnValue(false);
  vi.mocked(finishDrivers).mockResolvedValue(undefined);
  await windowManager.createWindow(closed);
  window.emit('ready-to-show');
  deviceEventEmitter.emit('pageLoaded');
  return () => window.emit('closed');
});

it('waits for the last saves of a busy page, for the controllers after that, and for neither for ever', async () => {
  vi.mocked(finishDrivers).mockReturnValue(new Promise(() => {}));
  windowManager.closeWindow();
  await vi.advanceTimersByTimeAsync(4000);
  expect(finishDrivers).not.toHaveBeenCalled();
  await request();
  expect(finishDrivers).toHaveBeenCalledOnce();
  expect(closed).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1500);
  expect(closed).toHaveBeenCalledOnce();
});

it('has page and controllers finish while Windows asks whether the session may end, and only then ends', async () => {
  const [leave, prompt, preventDefault] = [vi.fn(), vi.fn(), vi.fn()];
  deviceEventEmitter.on('sessionEnding', leave);
  deviceEventEmitter.on('promptMsg', prompt);
  isRunning.mockReturnValue(true);
  window.emit('query-session-end', { preventDefault });
  expect(preventDefault).toHaveBeenCalledOnce();
  expect(prompt).toHaveBeenCalledExactlyOnceWith('UpdatingExitTips');
  // Its user ends it all the same.
  window.emit('session-end');
  expect([leave.mock.calls, closed.mock.calls]).toEqual([[], []]);

  isRunning.mockReturnValue(false);
  window.emit('query-session-end', { preventDefault });
  expect(preventDefault).toHaveBeenCalledOnce();
  expect(leave).toHaveBeenCalledOnce();
  expect(tellPage).toHaveBeenCalledExactlyOnceWith('WindowClosingNotice');
  // The page's answer closes nothing: another program may keep the session.
  await request();
  expect(closed).not.toHaveBeenCalled();
  window.emit('session-end');
  expect(closed).toHaveBeenCalledOnce();
});

it('closes also when its page hangs', async () => {
  windowManager.closeWindow();
  await vi.advanceTimersByTimeAsync(5000);
  expect(closed).toHaveBeenCalledOnce();
});

it('waits for the last saves also when an update kept the window open before', async () => {
  const notices = () => vi.mocked(tellPage).mock.calls.filter(([name]) => name === 'WindowClosingNotice');
  windowManager.closeWindow();
  expect(notices()).toHaveLength(1);
  isRunning.mockReturnValue(true);
  await request();
  expect(closed).not.toHaveBeenCalled();

  isRunning.mockReturnValue(false);
  windowManager.closeWindow();
  expect(notices()).toHaveLength(2);
  expect(closed).not.toHaveBeenCalled();
  await request();
  expect(closed).toHaveBeenCalledOnce();
});

it('stays when the program is started again while it waits for the last saves', async () => {
  windowManager.closeWindow();
  windowManager.showWindow();
  // The page's late answer to the first wish is no second one.
  await request();
  await vi.advanceTimersByTimeAsync(10_000);
  expect(closed).not.toHaveBeenCalled();
  await request();
  expect(closed).not.toHaveBeenCalled();
  await request();
  expect(closed).toHaveBeenCalledOnce();
});

it('ends for its own new start even when the player starts it meanwhile, as nobody gets firmware any more', async () => {
  firmwareUpdates.isOver = true;
  onTestFinished(() => void (firmwareUpdates.isOver = false));
  windowManager.closeWindow();
  windowManager.showWindow();
  await request();
  expect(closed).toHaveBeenCalledOnce();
});

it('loads a page again whose process has ended, and ends when that is in vain', async () => {
  const lose = async (): Promise<void> => {
    window.loadURL.mockClear();
    window.webContents.emit('render-process-gone');
    await vi.advanceTimersByTimeAsync(100);
  };
  await lose();
  expect(window.loadURL).toHaveBeenCalledOnce();
  // A controller would be left with half of its firmware.
  isRunning.mockReturnValue(true);
  await lose();
  expect(window.loadURL).toHaveBeenCalledOnce();
  isRunning.mockReturnValue(false);
  await vi.advanceTimersByTimeAsync(10_000);
  await lose();
  expect(window.loadURL).toHaveBeenCalledOnce();
  expect(closed).not.toHaveBeenCalled();
  await lose();
  expect(window.loadURL).not.toHaveBeenCalled();
  expect(closed).toHaveBeenCalledOnce();
});
