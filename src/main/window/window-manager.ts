import type { BrowserWindow } from 'electron';
import { sleep } from '#common/times.ts';
import { firmwareUpdates } from '../devices/firmware/firmware-updates.ts';
import { finishDrivers } from '../devices/live-drivers.ts';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { onRequest, setWindowPage, tellPage } from '../page/page-channel.ts';
import { flushFiles } from '../store/delayed-file.ts';
import { untilSilent } from '../support/before-quit.ts';
import { flushLogs, log } from '../support/log.ts';
import { openWindow } from './open-window.ts';
import { PAGE_ADDRESS } from '../page/page-address.ts';
import { WindowFocus } from './window-focus.ts';
import { syncWindowStateToStoreImmediate } from './window-state.ts';

/** In milliseconds, as are the others. */
const FOCUS_POLL = 500;
/** So long a busy page may take to send what it has not saved yet. */
const LONGEST_ANSWER = 5000;
/** A page that is lost again so soon would go on like that. */
const SHORTEST_LIFE = 10_000;

interface PreventableEvent {
  preventDefault(): void;
}

const focus = new WindowFocus();
let mainWindow: BrowserWindow | undefined;
let focusPoll: NodeJS.Timeout | undefined;
/** Of a window that is to close. */
let ending: { isDue: boolean } | undefined;
/** The page has come so far that it can have something to save. */
let isPageThere = false;
/** For a page that has been told of the end, and is still to say that it has sent everything. */
let onAnswer: (() => void) | undefined;

/** The program's one window. Without a window, its operations do nothing. */
export const windowManager = {
  /** Ends when the page has loaded, and fails when it does not load. */
  async createWindow(onClosed: () => void): Promise<void> {
    const window = openWindow();
    mainWindow = window;
    setWindowPage(window.webContents);
    window.on('close', handleClose);
    window.on('query-session-end', prepareForSessionEnd);
    window.on('session-end', () => {
      // What brings firmware may go on as long as the process does.
      if (!firmwareUpdates.isRunning) onClosed();
      flushFiles();
      flushLogs();
    });
    window.on('focus', () => focus.focusStatusChanged(true));
    window.on('blur', () => focus.focusStatusChanged(false));
    window.once('ready-to-show', () => handleWindowReady(window));
    window.once('closed', () => {
      forgetWindow();
      onClosed();
    });
    log.info('Loading main window content...');
    try {
      await window.loadURL(PAGE_ADDRESS);
    } catch (error) {
      // Closing the window ends the load as well, and that is no failure.
      if (window.isDestroyed()) return;
      throw error;
    }
    log.info('Main window content loaded');
    reviveLostPage(window);
  },

  getWindow: (): BrowserWindow | undefined => mainWindow,
  isWindowFocused: (): boolean => mainWindow?.isFocused() ?? false,
  isMaximized: (): boolean => mainWindow?.isMaximized() ?? false,

  /** For who starts the program again. One that is about to end stays, unless it comes back by itself. */
  showWindow(): void {
    if (!firmwareUpdates.isOver) ending = undefined;
    if (mainWindow?.isMinimized()) mainWindow.restore();
    mainWindow?.focus();
    mainWindow?.show();
  },

  closeWindow: (): void => mainWindow?.close(),

  toggleMaximize(): void {
    if (mainWindow?.isMaximized()) mainWindow.unmaximize();
    else mainWindow?.maximize();
  },

  openDevTools: (): void => mainWindow?.webContents.openDevTools({ mode: 'detach' }),

  setKeepHeartbeat: (flag: boolean): void => void (focus.isKeepHeartbeat = flag),
};

/** Call once. */
export function registerWindowRequests(): void {
  deviceEventEmitter.on('pageLoaded', () => void (isPageThere = true));
  onRequest('WindowMinimizeRequest', () => mainWindow?.minimize());
  onRequest('WindowMaximizeRequest', windowManager.toggleMaximize);
  onRequest('WindowCloseRequest', () => endAnswer() || windowManager.closeWindow());
}

/** False when none was due. */
function endAnswer(): boolean {
  const end = onAnswer;
  onAnswer = undefined;
  end?.();
  return end !== undefined;
}

/** Without its page, the window has nothing, not even a button that closes it. */
function reviveLostPage(window: BrowserWindow): void {
  let revivedAt = -Infinity;
  window.webContents.on('render-process-gone', () => {
    isPageThere = false;
    endAnswer();
    const isHopeless = performance.now() - revivedAt < SHORTEST_LIFE;
    // While a controller takes firmware, the window could not close.
    if (isHopeless && !firmwareUpdates.isRunning) return windowManager.closeWindow();
    revivedAt = performance.now();
    window.loadURL(PAGE_ADDRESS).catch((error) => {
      log.error('page not loaded anew', error);
      windowManager.closeWindow();
    });
  });
}

function handleClose(event: PreventableEvent): void {
  if (isKeptForUpdate(event) || !focusPoll || ending?.isDue) return;
  event.preventDefault();
  void waitForLastSaves();
}

/** A controller would be left with half of its firmware. Every update ends, so this does, too. */
function isKeptForUpdate(event: PreventableEvent): boolean {
  if (!firmwareUpdates.isRunning) return false;
  event.preventDefault();
  ending = undefined;
  deviceEventEmitter.emit('promptMsg', 'UpdatingExitTips');
  return true;
}

/** Windows closes no window then, and ends the process as soon as all programs agree. Its user may still stay. */
function prepareForSessionEnd(event: PreventableEvent): void {
  if (isKeptForUpdate(event)) return;
  if (isPageThere && !ending) void askForLastSaves();
  deviceEventEmitter.emit('sessionEnding');
}

/**
 * The page sends what it has not saved yet, and then its request. The window stays until the controllers have all that,
 * or don't answer any more.
 */
async function waitForLastSaves(): Promise<void> {
  if (ending) return;
  log.info('The window is to close');
  const now = (ending = { isDue: false });
  if (isPageThere) await Promise.race([askForLastSaves(), sleep(LONGEST_ANSWER)]);
  await Promise.race([finishDrivers(), untilSilent()]);
  endWindow(now);
}

function askForLastSaves(): Promise<void> {
  tellPage('WindowClosingNotice');
  return new Promise((resolve) => (onAnswer = resolve));
}

/** Unless that has happened already, or the window was kept open meanwhile. */
function endWindow(now: NonNullable<typeof ending>): void {
  if (now !== ending || now.isDue) return;
  now.isDue = true;
  windowManager.closeWindow();
}

function handleWindowReady(window: BrowserWindow): void {
  focus.focusStatusChanged(window.isFocused());
  // Some focus changes raise no event.
  focusPoll = setInterval(() => focus.focusStatusChanged(windowManager.isWindowFocused()), FOCUS_POLL);
  syncWindowStateToStoreImmediate();
  window.show();
}

function forgetWindow(): void {
  clearInterval(focusPoll);
  mainWindow = focusPoll = ending = onAnswer = undefined;
  isPageThere = false;
  setWindowPage(undefined);
  focus.windowClosed();
}
