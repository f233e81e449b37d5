import type { BrowserWindow } from 'electron';
import { firmwareUpdates } from '../devices/firmware/firmware-updates.ts';
import { finishDrivers } from '../devices/live-drivers.ts';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { onRequest, setWindowPage, tellPage } from '../page/page-channel.ts';
import { untilSilent } from '../support/before-quit.ts';
import { log } from '../support/log.ts';
import { openWindow } from './open-window.ts';
import { PAGE_ADDRESS } from '../page/page-address.ts';
import { WindowFocus } from './window-focus.ts';
import { syncWindowStateToStoreImmediate } from './window-state.ts';

const FOCUS_POLL = 500;

const focus = new WindowFocus();
let mainWindow: BrowserWindow | undefined;
let focusPoll: NodeJS.Timeout | undefined;
/** Of a window that is to close. */
let ending: { isDue: boolean } | undefined;
/** The page has been told of it, and is still to say that it has sent everything. */
let isAnswerDue = false;

/** The program's one window. Without a window, its operations do nothing. */
export const windowManager = {
  /** Ends when the page has loaded, and fails when it does not load. */
  async createWindow(onClosed: () => void): Promise<void> {
    const window = openWindow();
    mainWindow = window;
    setWindowPage(window.webContents);
    window.on('close', handleClose);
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
  },

  getWindow: (): BrowserWindow | undefined => mainWindow,
  isWindowFocused: (): boolean => mainWindow?.isFocused() ?? false,
  isMaximized: (): boolean => mainWindow?.isMaximized() ?? false,

  /** For who starts the program again. One that is about to end stays. */
  showWindow(): void {
    ending = undefined;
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

export function registerWindowRequests(): void {
  onRequest('WindowMinimizeRequest', () => mainWindow?.minimize());
  onRequest('WindowMaximizeRequest', windowManager.toggleMaximize);
  onRequest('WindowCloseRequest', async () => {
    if (!isAnswerDue) return windowManager.closeWindow();
    isAnswerDue = false;
    const now = ending;
    await finishDrivers();
    if (now) endWindow(now);
  });
}

function handleClose(event: { preventDefault(): void }): void {
  if (firmwareUpdates.isRunning) {
    // A controller would be left with half of its firmware. Every update ends, so this does, too.
    event.preventDefault();
    ending = undefined;
    deviceEventEmitter.emit('promptMsg', 'UpdatingExitTips');
  } else if (focusPoll && !ending?.isDue) {
    event.preventDefault();
    waitForLastSaves();
  }
}

/**
 * The page sends what it has not saved yet, and then its request. The window stays until the controllers have all that,
 * or don't answer any more.
 */
function waitForLastSaves(): void {
  if (ending) return;
  log.info('The window is to close');
  const now = (ending = { isDue: false });
  isAnswerDue = true;
  tellPage('WindowClosingNotice');
  void untilSilent().then(() => endWindow(now));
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
  mainWindow = focusPoll = ending = undefined;
  isAnswerDue = false;
  setWindowPage(undefined);
  focus.windowClosed();
}
