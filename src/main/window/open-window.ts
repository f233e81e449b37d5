import { join } from 'node:path';
import { app, BrowserWindow, screen, type Rectangle, type WebContents } from 'electron';
import { appManifest } from '../support/manifest.ts';
import { appStore } from '../store/app-store.ts';
import { environmentRecord } from '../support/environment-record.ts';
import { log } from '../support/log.ts';
import { PAGE_ORIGIN } from '../page/page-address.ts';
import { setupDiagnostics } from './page-diagnostics.ts';
import {
  maximizedChanged,
  restoreWindowState,
  saveWindowState,
  scheduleSaveWindowState,
} from './window-state.ts';

/** The smallest size that the page's layout is made for, in pixels. */
const LAYOUT_SIZE = { width: 1000, height: 700 };

/** Creates the window with the position and size that it had when it was last closed. It is still hidden. */
export function openWindow(): BrowserWindow {
  initializeState();
  const { bounds, isMaximized } = restoreWindowState();
  log.info('initialBounds', bounds);
  const [minWidth, minHeight] = minimumSizeAt(bounds);
  const window = new BrowserWindow({
    ...bounds,
    minWidth,
    minHeight,
    useContentSize: true,
    show: false,
    // The page draws its own title bar.
    frame: false,
    titleBarStyle: 'hidden',
    icon: join(import.meta.dirname, 'assets/icon.png'),
    backgroundColor: '#04051c',
    webPreferences: {
      preload: join(import.meta.dirname, 'preload.js'),
      contextIsolation: true,
      sandbox: true,
      nodeIntegration: false,
      webSecurity: true,
      // The spell checker would underline the names of profiles.
      spellcheck: false,
    },
  });
  setupDiagnostics(window.webContents);
  restrictPage(window.webContents);
  saveStateOnChange(window);
  adaptToDisplay(window);
  if (isMaximized) window.maximize();
  return window;
}

/**
 * The window's minimum size on the display that these bounds are on. Some displays have less room than the page's
 * layout needs, such as one with 1080 lines at a scale of 150 %. The window must still fit on them.
 */
function minimumSizeAt(bounds: Partial<Rectangle>): [width: number, height: number] {
  const { workArea } = screen.getDisplayMatching({ x: 0, y: 0, ...LAYOUT_SIZE, ...bounds });
  return [Math.min(LAYOUT_SIZE.width, workArea.width), Math.min(LAYOUT_SIZE.height, workArea.height)];
}

/** Adapts the window's minimum size and the page's zoom when the player moves the window to another display. */
function adaptToDisplay(window: BrowserWindow): void {
  let minimumSize = minimumSizeAt(window.getBounds());
  const updateMinimumSize = (): void => {
    // The position of a minimised window is outside all displays.
    if (window.isMinimized()) return;
    const newMinimumSize = minimumSizeAt(window.getBounds());
    if (String(newMinimumSize) === String(minimumSize)) return;
    minimumSize = newMinimumSize;
    window.setMinimumSize(...minimumSize);
  };
  /** In a window that is smaller than the layout, the page is zoomed out until the layout fits. */
  const updateZoom = (): void => {
    // A minimised window has no size.
    if (window.isMinimized()) return;
    const [width = 0, height = 0] = window.getContentSize();
    window.webContents.setZoomFactor(Math.min(1, width / LAYOUT_SIZE.width, height / LAYOUT_SIZE.height));
  };
  window.on('move', updateMinimumSize).on('resize', updateZoom).once('ready-to-show', updateZoom);
}

/** Sets what the state knows about this start of the program. */
function initializeState(): void {
  log.info('Initializing application state...', environmentRecord());
  appStore.dispatch('clearDevice');
  appStore.dispatch('setSysLanguage', app.getLocale());
  appStore.dispatch('setAppVersion', appManifest.version);
  log.info('Application state initialized');
}

function saveStateOnChange(window: BrowserWindow): void {
  const updateMaximized = (): void => maximizedChanged(window);
  const scheduleSave = (): void => scheduleSaveWindowState(window);
  window.on('maximize', updateMaximized).on('unmaximize', updateMaximized).on('restore', updateMaximized);
  window.on('resize', scheduleSave).on('move', scheduleSave);
  window.on('close', () => saveWindowState(window));
}

/** Keeps the page from opening other windows and from navigating to other addresses. */
function restrictPage(page: WebContents): void {
  page.setWindowOpenHandler(() => ({ action: 'deny' }));
  page.on('will-navigate', (event) => {
    if (!event.url.startsWith(`${PAGE_ORIGIN}/`)) event.preventDefault();
  });
}
