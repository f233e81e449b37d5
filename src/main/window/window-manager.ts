import type { BrowserWindow } from 'electron';
import type { NoticeName, PayloadArguments } from '#common/messages.ts';
import { deviceServices, startServices, stopServices, type Service } from '../devices/device-services.ts';
import { deviceEventEmitter } from '../messages/event-channels.ts';
import { notify, onRequest } from '../messages/page-channel.ts';
import { log } from '../support/log.ts';
import { openWindow } from './open-window.ts';
import { PAGE_ADDRESS } from './page-address.ts';
import { WindowFocus } from './window-focus.ts';
import { syncWindowStateToStoreImmediate } from './window-state.ts';

/** The page's own start comes first. */
const SERVICES_DELAY = 200;
const FOCUS_POLL = 500;

const focus = new WindowFocus();
let mainWindow: BrowserWindow | undefined;
let focusPoll: NodeJS.Timeout | undefined;

/** Some focus changes raise no event. */
const focusPolling: Service = {
  name: 'focus poll',
  start: () =>
    void (focusPoll = setInterval(
      () => focus.focusStatusChanged(windowManager.isWindowFocused()),
      FOCUS_POLL,
    )),
  stop: () => clearInterval(focusPoll),
};

/** The program's one window. Without a window, its operations do nothing. */
export const windowManager = {
  /** Ends when the page has loaded, and fails when it does not load. */
  async createWindow(): Promise<void> {
    const window = openWindow();
    mainWindow = window;
    window.on('focus', () => focus.focusStatusChanged(true));
    window.on('blur', () => focus.focusStatusChanged(false));
    window.once('ready-to-show', () => handleWindowReady(window));
    window.once('closed', handleWindowClosed);
    log.info('Loading main window content...');
    try {
      await window.loadURL(PAGE_ADDRESS);
    } catch (error) {
      // Closing the window ends the load as well, and that is no failure.
      if (window.isDestroyed()) return;
      throw error;
    }
    log.info('Main window content loaded');
    setTimeout(initializeServices, SERVICES_DELAY, window);
  },

  getWindow: (): BrowserWindow | undefined => mainWindow,
  isWindowFocused: (): boolean => mainWindow?.isFocused() ?? false,
  isMaximized: (): boolean => mainWindow?.isMaximized() ?? false,

  sendMessage<Name extends NoticeName>(name: Name, ...payload: PayloadArguments<Name> | []): void {
    if (mainWindow) notify(mainWindow.webContents, name, ...payload);
  },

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

  setUpgradeStatus: (flag: boolean): void => void (focus.isUpgrading = flag),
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

function handleWindowReady(window: BrowserWindow): void {
  focus.focusStatusChanged(window.isFocused());
  syncWindowStateToStoreImmediate();
  window.show();
}

async function initializeServices(window: BrowserWindow): Promise<void> {
  if (window.isDestroyed()) return;
  log.info('Starting delayed service initialization...');
  try {
    await startServices([...deviceServices, focusPolling]);
    log.info('Services initialized successfully');
  } catch (error) {
    log.error('Failed to initialize services:', error);
  }
}

function handleWindowClosed(): void {
  mainWindow = undefined;
  focus.windowClosed();
  // Drivers have a last word for their controllers, so they go before the services close the way there.
  deviceEventEmitter.emit('destroy');
  stopServices();
}
