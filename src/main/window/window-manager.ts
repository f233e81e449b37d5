import type { BrowserWindow } from 'electron';
import { sleep } from '#common/times.ts';
import { firmwareUpdates } from '../devices/firmware/firmware-updates.ts';
import { finishDrivers } from '../devices/live-drivers.ts';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { notifyWindowPage, onRequest, setWindowPage } from '../page/page-channel.ts';
import { flushFiles } from '../store/delayed-file.ts';
import { untilNoMoreReplies } from '../support/before-quit.ts';
import { flushLogs, log } from '../support/log.ts';
import { openWindow } from './open-window.ts';
import { PAGE_ADDRESS } from '../page/page-address.ts';
import { WindowFocus } from './window-focus.ts';
import { syncWindowStateToStoreImmediate } from './window-state.ts';

// All times in this file are in milliseconds.
const FOCUS_POLL_INTERVAL = 500;
/** How long a closing window waits for the page to send its pending edits. */
const PAGE_ANSWER_TIMEOUT = 5000;
/** If the page crashes again so soon after it was reloaded, the window closes. */
const RELOAD_MIN_INTERVAL = 10_000;

interface PreventableEvent {
  preventDefault(): void;
}

/** An attempt to close the window. It takes a while, as the player's edits are stored first. */
interface Closing {
  /** True once the edits are stored, or the controllers no longer reply. */
  mayCloseNow: boolean;
}

const focus = new WindowFocus();
let mainWindow: BrowserWindow | undefined;
let focusTimer: NodeJS.Timeout | undefined;
let wasWindowShown = false;
/** The current attempt to close the window. Undefined if there is none, or if it was cancelled. */
let closing: Closing | undefined;
/** True when the page has loaded the state. Before that, the page can't have any edits of the player. */
let isPageLoaded = false;
/** Ends the wait for the page's answer to `WindowClosingNotice`. Undefined if no answer is awaited. */
let onPageAnswer: (() => void) | undefined;

/** Controls the program's only window. While there is no window, these functions do nothing. */
export const windowManager = {
  /**
   * Opens the window. Resolves when the page has loaded or the window was closed, and rejects if the page can't be
   * loaded. `onClosed` can be called twice: at the end of the Windows session, and when the window has closed.
   */
  async createWindow(onClosed: () => void): Promise<void> {
    const window = openWindow();
    mainWindow = window;
    setWindowPage(window.webContents);
    window.on('close', handleClose);
    window.on('query-session-end', prepareForSessionEnd);
    window.on('session-end', () => handleSessionEnd(onClosed));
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
      // If the player has closed the window while the page was loading, the error is no failure.
      if (window.isDestroyed()) return;
      throw error;
    }
    log.info('Main window content loaded');
    reloadPageAfterCrashes(window);
  },

  getWindow: (): BrowserWindow | undefined => mainWindow,
  isWindowFocused: (): boolean => mainWindow?.isFocused() ?? false,
  isMaximized: (): boolean => mainWindow?.isMaximized() ?? false,

  /** Shows the window. If it was about to close, it stays open, unless the program ends to install its own update. */
  showWindow(): void {
    const isInstallingUpdate = firmwareUpdates.isShutDown;
    if (!isInstallingUpdate) closing = undefined;
    if (mainWindow?.isMinimized()) mainWindow.restore();
    mainWindow?.focus();
    mainWindow?.show();
  },

  /** Closes the window once the player's edits are stored. During a firmware update, the window stays open. */
  closeWindow: (): void => mainWindow?.close(),

  toggleMaximize(): void {
    if (mainWindow?.isMaximized()) mainWindow.unmaximize();
    else mainWindow?.maximize();
  },

  openDevTools: (): void => mainWindow?.webContents.openDevTools({ mode: 'detach' }),

  setKeepHeartbeat: (flag: boolean): void => void (focus.isKeepHeartbeat = flag),
};

export function registerWindowRequests(): void {
  deviceEventEmitter.on('pageLoaded', () => void (isPageLoaded = true));
  onRequest('WindowMinimizeRequest', () => mainWindow?.minimize());
  onRequest('WindowMaximizeRequest', windowManager.toggleMaximize);
  onRequest('WindowCloseRequest', () => {
    // The page also sends this request as its answer to `WindowClosingNotice`.
    const isAnswer = onPageAnswer !== undefined;
    if (isAnswer) endWaitForPage();
    else windowManager.closeWindow();
  });
}

function endWaitForPage(): void {
  const onAnswer = onPageAnswer;
  onPageAnswer = undefined;
  onAnswer?.();
}

/** Reloads the page when it has crashed. Otherwise, the window would stay empty, without a button to close it. */
function reloadPageAfterCrashes(window: BrowserWindow): void {
  let reloadedAt = -Infinity;
  window.webContents.on('render-process-gone', () => {
    isPageLoaded = false;
    // If the window is about to close, it must not wait for the edits of the crashed page.
    endWaitForPage();
    const hasCrashedSoonAgain = performance.now() - reloadedAt < RELOAD_MIN_INTERVAL;
    // During a firmware update, the window can't close, so the page is always reloaded.
    if (hasCrashedSoonAgain && !firmwareUpdates.isRunning) {
      windowManager.closeWindow();
      return;
    }
    reloadedAt = performance.now();
    window.loadURL(PAGE_ADDRESS).catch((error) => {
      log.error('page not loaded anew', error);
      windowManager.closeWindow();
    });
  });
}

/**
 * Called before the window closes. Keeps it open until the edits are stored. `storeEditsAndClose` then closes it, and
 * this function is called once more.
 */
function handleClose(event: PreventableEvent): void {
  if (firmwareUpdates.isRunning) {
    refuseToClose(event);
    return;
  }
  // Before the window was shown, the player can't have edited anything.
  const mayCloseNow = !wasWindowShown || closing?.mayCloseNow;
  if (mayCloseNow) return;
  event.preventDefault();
  const isAlreadyClosing = closing !== undefined;
  if (!isAlreadyClosing) void storeEditsAndClose();
}

/** Keeps the window open during a firmware update. Otherwise, a controller could end up with half its firmware. */
function refuseToClose(event: PreventableEvent): void {
  event.preventDefault();
  closing = undefined;
  deviceEventEmitter.emit('promptMsg', 'UpdatingExitTips');
}

/**
 * Called when the player logs off or shuts down. Windows may then end this process without closing the window, so edits
 * are stored and activities stopped now. The window stays open, as the player can still cancel.
 */
function prepareForSessionEnd(event: PreventableEvent): void {
  if (firmwareUpdates.isRunning) {
    refuseToClose(event);
    return;
  }
  // A window that is closing has requested the edits already.
  if (isPageLoaded && !closing) void requestPendingEdits();
  // At this event, the drivers stop the activities.
  deviceEventEmitter.emit('sessionEnding');
}

/** Called when the player logs off or shuts down, and can no longer cancel. Windows ends this process afterwards. */
function handleSessionEnd(onClosed: () => void): void {
  // A firmware update goes on for as long as this process exists, and needs the services that `onClosed` stops.
  if (!firmwareUpdates.isRunning) onClosed();
  flushFiles();
  flushLogs();
}

/** Closes the window when the controllers have stored the player's edits, or no longer reply. */
async function storeEditsAndClose(): Promise<void> {
  log.info('The window is to close');
  const thisClosing: Closing = { mayCloseNow: false };
  closing = thisClosing;
  if (isPageLoaded) await Promise.race([requestPendingEdits(), sleep(PAGE_ANSWER_TIMEOUT)]);
  await Promise.race([finishDrivers(), untilNoMoreReplies()]);
  // `showWindow` and firmware updates cancel the attempt by resetting `closing`.
  const wasCancelled = closing !== thisClosing;
  if (wasCancelled) return;
  thisClosing.mayCloseNow = true;
  windowManager.closeWindow();
}

/** Asks the page for the edits that it hasn't sent yet. Resolves when it has sent them, or has crashed. */
function requestPendingEdits(): Promise<void> {
  notifyWindowPage('WindowClosingNotice');
  return new Promise((resolve) => (onPageAnswer = resolve));
}

/** Shows the window. Called when the page has been drawn for the first time. */
function handleWindowReady(window: BrowserWindow): void {
  focus.focusStatusChanged(window.isFocused());
  // Electron doesn't report all changes of the focus, so it's also checked at intervals.
  focusTimer = setInterval(
    () => focus.focusStatusChanged(windowManager.isWindowFocused()),
    FOCUS_POLL_INTERVAL,
  );
  // The store may still have the state of an earlier window.
  syncWindowStateToStoreImmediate();
  window.show();
  wasWindowShown = true;
}

/** Resets everything that belonged to the closed window, so that another one can be opened. */
function forgetWindow(): void {
  clearInterval(focusTimer);
  mainWindow = focusTimer = closing = onPageAnswer = undefined;
  isPageLoaded = wasWindowShown = false;
  setWindowPage(undefined);
  focus.windowClosed();
}
