import { EventEmitter } from 'node:events';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { finishDrivers } from '../devices/live-drivers.ts';
import { firmwareUpdates } from '../devices/firmware/firmware-updates.ts';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { onRequest, notifyWindowPage } from '../page/page-channel.ts';
import { registerWindowRequests, windowManager } from './window-manager.ts';

vi.mock('../page/page-channel.ts');
vi.mock('../devices/live-drivers.ts');
vi.mock('./open-window.ts', () => ({ openWindow: () => window }));

const onClosed = vi.fn();
const window = Object.assign(new EventEmitter(), {
  webContents: new EventEmitter(),
  loadURL: vi.fn(async () => undefined),
  isFocused: () => true,
  isMinimized: () => false,
  focus: () => undefined,
  show: () => undefined,
  close() {
    let isPrevented = false;
    window.emit('close', { preventDefault: () => (isPrevented = true) });
    if (!isPrevented) window.emit('closed');
  },
});

registerWindowRequests();
const [, handleCloseRequest] = vi
  .mocked(onRequest)
  .mock.calls.find(([name]) => name === 'WindowCloseRequest')!;
/** Sends the page's `WindowCloseRequest`. */
const sendCloseRequest = async (): Promise<void> => {
  handleCloseRequest(undefined, {} as never);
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
  await windowManager.createWindow(onClosed);
  window.emit('ready-to-show');
  deviceEventEmitter.emit('pageLoaded');
  return () => window.emit('closed');
});

it('waits for the pending edits of a busy page, then for the controllers, but for neither for ever', async () => {
  vi.mocked(finishDrivers).mockReturnValue(new Promise(() => {}));
  windowManager.closeWindow();
  await vi.advanceTimersByTimeAsync(4000);
  expect(finishDrivers).not.toHaveBeenCalled();
  await sendCloseRequest();
  expect(finishDrivers).toHaveBeenCalledOnce();
  expect(onClosed).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1500);
  expect(onClosed).toHaveBeenCalledOnce();
});

it('sends pending edits when Windows asks whether the session may end, and closes only when it ends', async () => {
  const [onSessionEnding, onPrompt, preventDefault] = [vi.fn(), vi.fn(), vi.fn()];
  deviceEventEmitter.on('sessionEnding', onSessionEnding);
  deviceEventEmitter.on('promptMsg', onPrompt);
  isRunning.mockReturnValue(true);
  window.emit('query-session-end', { preventDefault });
  expect(preventDefault).toHaveBeenCalledOnce();
  expect(onPrompt).toHaveBeenCalledExactlyOnceWith('UpdatingExitTips');
  // The user ends the session in spite of the update.
  window.emit('session-end');
  expect([onSessionEnding.mock.calls, onClosed.mock.calls]).toEqual([[], []]);

  isRunning.mockReturnValue(false);
  window.emit('query-session-end', { preventDefault });
  expect(preventDefault).toHaveBeenCalledOnce();
  expect(onSessionEnding).toHaveBeenCalledOnce();
  expect(notifyWindowPage).toHaveBeenCalledExactlyOnceWith('WindowClosingNotice');
  // The page's answer must not close the window, as another program can still prevent the end of the session.
  await sendCloseRequest();
  expect(onClosed).not.toHaveBeenCalled();
  window.emit('session-end');
  expect(onClosed).toHaveBeenCalledOnce();
});

it('closes even if its page hangs', async () => {
  windowManager.closeWindow();
  await vi.advanceTimersByTimeAsync(5000);
  expect(onClosed).toHaveBeenCalledOnce();
});

it('waits for pending edits again after an update has kept the window open', async () => {
  const notices = () =>
    vi.mocked(notifyWindowPage).mock.calls.filter(([name]) => name === 'WindowClosingNotice');
  windowManager.closeWindow();
  expect(notices()).toHaveLength(1);
  isRunning.mockReturnValue(true);
  await sendCloseRequest();
  expect(onClosed).not.toHaveBeenCalled();

  isRunning.mockReturnValue(false);
  windowManager.closeWindow();
  expect(notices()).toHaveLength(2);
  expect(onClosed).not.toHaveBeenCalled();
  await sendCloseRequest();
  expect(onClosed).toHaveBeenCalledOnce();
});

it('stays open if the program is started again while it waits for pending edits', async () => {
  windowManager.closeWindow();
  windowManager.showWindow();
  // The page's late answer to the cancelled attempt must not count as a new request to close the window.
  await sendCloseRequest();
  await vi.advanceTimersByTimeAsync(10_000);
  expect(onClosed).not.toHaveBeenCalled();
  await sendCloseRequest();
  expect(onClosed).not.toHaveBeenCalled();
  await sendCloseRequest();
  expect(onClosed).toHaveBeenCalledOnce();
});

it('closes even if the player starts the program again, when it ends to install its own update', async () => {
  firmwareUpdates.isShutDown = true;
  onTestFinished(() => void (firmwareUpdates.isShutDown = false));
  windowManager.closeWindow();
  windowManager.showWindow();
  await sendCloseRequest();
  expect(onClosed).toHaveBeenCalledOnce();
});

it('reloads a crashed page, and closes if it soon crashes again', async () => {
  const crashPage = async (): Promise<void> => {
    window.loadURL.mockClear();
    window.webContents.emit('render-process-gone');
    await vi.advanceTimersByTimeAsync(100);
  };
  await crashPage();
  expect(window.loadURL).toHaveBeenCalledOnce();
  // Closing would leave a controller with half of its firmware.
  isRunning.mockReturnValue(true);
  await crashPage();
  expect(window.loadURL).toHaveBeenCalledOnce();
  isRunning.mockReturnValue(false);
  await vi.advanceTimersByTimeAsync(10_000);
  await crashPage();
  expect(window.loadURL).toHaveBeenCalledOnce();
  expect(onClosed).not.toHaveBeenCalled();
  await crashPage();
  expect(window.loadURL).not.toHaveBeenCalled();
  expect(onClosed).toHaveBeenCalledOnce();
});
