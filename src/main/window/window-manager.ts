import type { BrowserWindow } from 'electron';
import { sleep } from '#common/times.ts';
import { firmwareUpdates } from '../devices/firmware/firmware-updates.ts';
import { finishDrivers } from '../devices/live-drivers.ts';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { notifyWindowPage, onRequest, setWindowPage } from '../page/page-channel.ts';
import { flushFiles } from '../store/delayed-file.ts';
import { untilSilent } from '../support/before-quit.ts';
import { flushLogs, log } from '../support/log.ts';
import { openWindow } from './open-window.ts';
import { PAGE_ADDRESS } from '../page/page-address.ts';
import { WindowFocus } from './window-focus.ts';
import { syncWindowStateToStoreImmediate } from './window-state.ts';

/** In milliseconds, as are the times below. */
const FOCUS_POLL_INTERVAL = 500;
/** How long a closing window waits for the page to send its pending edits. */
const PAGE_ANSWER_TIMEOUT = 5000;
/** A page that crashes again so soon after it was reloaded is not reloaded once more. */
const RELOAD_MIN_INTERVAL = 10_000;

interface PreventableEvent {
  preventDefault(): void;
}

interface Closing {
  /** True once the player's edits have been stored, so that the window may close. */
  isReady: boolean;
}

const focus = new WindowFocus();
let mainWindow: BrowserWindow | undefined;
/** Runs from the moment when the window is shown. */
let focusTimer: NodeJS.Timeout | undefined;
/** Set while the window is about to close. */
let closing: Closing | undefined;
/** True once the page has loaded the state. Before that, it can't have pending edits. */
let isPageLoaded = false;
/** Set while the page's answer to `WindowClosingNotice` is awaited. */
let onPageAnswer: (() => void) | undefined;

/** The program's one window. Without a window, its operations do nothing. */
export const windowManager = {
  /** Resolves when the page has loaded, and rejects if it can't be loaded. */
  async createWindow(onClosed: () => void): Promise<void> {
    const window = openWindow();
    mainWindow = window;
    setWindowPage(window.webContents);
    window.on('close', handleClose);
    window.on('query-session-end', prepareForSessionEnd);
    window.on('session-end', () => {
      // A firmware update may go on for as long as the process still exists.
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
      // Closing the window also ends the loading, and is no failure.
      if (window.isDestroyed()) return;
      throw error;
    }
    log.info('Main window content loaded');
    reloadCrashedPage(window);
  },

  getWindow: (): BrowserWindow | undefined => mainWindow,
  isWindowFocused: (): boolean => mainWindow?.isFocused() ?? false,
  isMaximized: (): boolean => mainWindow?.isMaximized() ?? false,

  /**
   * Call when the player starts the program a second time. A window that is about to close stays open then, unless the
   * program ends to install its own update: it restarts by itself.
   */
  showWindow(): void {
    if (!firmwareUpdates.isOver) closing = undefined;
    if (mainWindow?.isMinimized()) mainWindow.restore();
    mainWindow?.focus();
    mainWindow?.show();
  },

  /** The window closes once the player's edits are stored, and not at all during a firmware update. */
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
  deviceEventEmitter.on('pageLoaded', () => void (isPageLoaded = true));
  onRequest('WindowMinimizeRequest', () => mainWindow?.minimize());
  onRequest('WindowMaximizeRequest', windowManager.toggleMaximize);
  onRequest('WindowCloseRequest', () => acceptPageAnswer() || windowManager.closeWindow());
}

/** Ends the wait for the page's answer. Returns false if no answer was awaited. */
function acceptPageAnswer(): boolean {
  const onAnswer = onPageAnswer;
  onPageAnswer = undefined;
  onAnswer?.();
  return onAnswer !== undefined;
}

/** Reloads the page when its process has crashed. Without its page, the window is empty, and has no close button. */
function reloadCrashedPage(window: BrowserWindow): void {
  let reloadedAt = -Infinity;
  window.webContents.on('render-process-gone', () => {
    isPageLoaded = false;
    acceptPageAnswer();
    const hasCrashedAgain = performance.now() - reloadedAt < RELOAD_MIN_INTERVAL;
    // During a firmware update, the window can't close, so the page is reloaded again.
    if (hasCrashedAgain && !firmwareUpdates.isRunning) return windowManager.closeWindow();
    reloadedAt = performance.now();
    window.loadURL(PAGE_ADDRESS).catch((error) => {
      log.error('page not loaded anew', error);
      windowManager.closeWindow();
    });
  });
}

function handleClose(event: PreventableEvent): void {
  if (keepOpenDuringUpdate(event)) return;
  const wasShown = focusTimer !== undefined;
  if (!wasShown || closing?.isReady) return;
  event.preventDefault();
  void storeEditsAndClose();
}

/**
 * Prevents the event during a firmware update, which would leave the controller with half of its firmware. Returns
 * false if no update is running. Each update ends at some time, at the latest by its timeout.
 */
function keepOpenDuringUpdate(event: PreventableEvent): boolean {
  if (!firmwareUpdates.isRunning) return false;
  event.preventDefault();
  closing = undefined;
  deviceEventEmitter.emit('promptMsg', 'UpdatingExitTips');
  return true;
}

/**
 * Windows asks whether the user may log off or shut down. Once all programs have agreed, it ends this process without
 * closing the window, so edits are sent now. The window stays open, as the user can still cancel.
 */
function prepareForSessionEnd(event: PreventableEvent): void {
  if (keepOpenDuringUpdate(event)) return;
  if (isPageLoaded && !closing) void requestPendingEdits();
  // The drivers end what they have started on their controllers, such as vibrations.
  deviceEventEmitter.emit('sessionEnding');
}

/** Closes the window once the page has sent its pending edits and the controllers have stored them, or don't answer. */
async function storeEditsAndClose(): Promise<void> {
  if (closing) return;
  log.info('The window is to close');
  const thisClosing: Closing = { isReady: false };
  closing = thisClosing;
  if (isPageLoaded) await Promise.race([requestPendingEdits(), sleep(PAGE_ANSWER_TIMEOUT)]);
  await Promise.race([finishDrivers(), untilSilent()]);
  const wasCancelled = closing !== thisClosing;
  if (wasCancelled) return;
  thisClosing.isReady = true;
  windowManager.closeWindow();
}

/** Resolves when the page has sent its pending edits. */
function requestPendingEdits(): Promise<void> {
  notifyWindowPage('WindowClosingNotice');
  return new Promise((resolve) => (onPageAnswer = resolve));
}

function handleWindowReady(window: BrowserWindow): void {
  focus.focusStatusChanged(window.isFocused());
  // Some focus changes raise no event, so the focus is polled as well.
  focusTimer = setInterval(
    () => focus.focusStatusChanged(windowManager.isWindowFocused()),
    FOCUS_POLL_INTERVAL,
  );
  syncWindowStateToStoreImmediate();
  window.show();
}

function forgetWindow(): void {
  clearInterval(focusTimer);
  mainWindow = focusTimer = closing = onPageAnswer = undefined;
  isPageLoaded = false;
  setWindowPage(undefined);
  focus.windowClosed();
}
