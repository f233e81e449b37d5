import type { BrowserWindow } from 'electron';
import { firmwareUpdates } from '../devices/firmware/firmware-updates.ts';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { onRequest, setWindowPage } from '../page/page-channel.ts';
import { log } from '../support/log.ts';
import { openWindow } from './open-window.ts';
import { PAGE_ADDRESS } from '../page/page-address.ts';
import { WindowFocus } from './window-focus.ts';
import { syncWindowStateToStoreImmediate } from './window-state.ts';

const FOCUS_POLL = 500;

const focus = new WindowFocus();
let mainWindow: BrowserWindow | undefined;
let focusPoll: NodeJS.Timeout | undefined;

/** The program's one window. Without a window, its operations do nothing. */
export const windowManager = {
  /** Ends when the page has loaded, and fails when it does not load. */
  async createWindow(onClosed: () => void): Promise<void> {
    const window = openWindow();
    mainWindow = window;
    setWindowPage(window.webContents);
    window.on('close', stayForUpdate);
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

  showWindow(): void {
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
  onRequest('WindowCloseRequest', () => {
    log.info('The page closes the window');
    windowManager.closeWindow();
  });
}

/** A controller would be left with half of its firmware. Every update ends, so this does, too. */
function stayForUpdate(event: { preventDefault(): void }): void {
  if (!firmwareUpdates.isRunning) return;
  event.preventDefault();
  deviceEventEmitter.emit('promptMsg', 'UpdatingExitTips');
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
  mainWindow = undefined;
  setWindowPage(undefined);
  focus.windowClosed();
}
