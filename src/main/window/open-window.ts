import { join } from 'node:path';
import { app, BrowserWindow, screen, type Rectangle, type WebContents } from 'electron';
import { appManifest } from '../support/manifest.ts';
import { appStore } from '../store/app-store.ts';
import { describeEnvironment } from '../support/describe-environment.ts';
import { log } from '../support/log.ts';
import { PAGE_ORIGIN } from '../page/page-address.ts';
import { setupDiagnostics } from './page-diagnostics.ts';
import {
  handleMaximizedChange,
  restoreWindowState,
  saveWindowState,
  scheduleSaveWindowState,
} from './window-state.ts';

/** The page's layout needs a window of at least this size. */
const LAYOUT_SIZE = { width: 1000, height: 700 };

/** Opens the program's window. It's still hidden, and its page isn't loaded yet. */
export function openWindow(): BrowserWindow {
  initializeStore();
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
  adaptMinimumSize(window);
  adaptZoom(window);
  if (isMaximized) window.maximize();
  return window;
}

/** Returns the smallest size of a window at these bounds. Some displays have less room than the page's layout needs. */
function minimumSizeAt(bounds: Partial<Rectangle>): [width: number, height: number] {
  // If the bounds have no position, the main display counts, which begins at 0, 0.
  const { workArea } = screen.getDisplayMatching({ x: 0, y: 0, ...LAYOUT_SIZE, ...bounds });
  return [Math.min(LAYOUT_SIZE.width, workArea.width), Math.min(LAYOUT_SIZE.height, workArea.height)];
}

/** Changes the window's minimum size when the player moves the window to a smaller or larger display. */
function adaptMinimumSize(window: BrowserWindow): void {
  let [minWidth, minHeight] = minimumSizeAt(window.getBounds());
  window.on('move', () => {
    // A minimised window reports a position outside all displays.
    if (window.isMinimized()) return;
    const [newWidth, newHeight] = minimumSizeAt(window.getBounds());
    const isSame = newWidth === minWidth && newHeight === minHeight;
    if (isSame) return;
    [minWidth, minHeight] = [newWidth, newHeight];
    window.setMinimumSize(minWidth, minHeight);
  });
}

/** Zooms the page out while the window is smaller than the page's layout. */
function adaptZoom(window: BrowserWindow): void {
  const updateZoom = (): void => {
    // A minimised window has no size.
    if (window.isMinimized()) return;
    const [width = 0, height = 0] = window.getContentSize();
    const zoomFactor = Math.min(1, width / LAYOUT_SIZE.width, height / LAYOUT_SIZE.height);
    window.webContents.setZoomFactor(zoomFactor);
  };
  window.on('resize', updateZoom).once('ready-to-show', updateZoom);
}

/** Updates the saved state: the devices, the language or the program's version may have changed since the last use. */
function initializeStore(): void {
  log.info('Initializing application state...', describeEnvironment());
  appStore.dispatch('clearDevice');
  appStore.dispatch('setSysLanguage', app.getLocale());
  appStore.dispatch('setAppVersion', appManifest.version);
  log.info('Application state initialized');
}

function saveStateOnChange(window: BrowserWindow): void {
  const onMaximizedChange = (): void => handleMaximizedChange(window);
  window.on('maximize', onMaximizedChange);
  window.on('unmaximize', onMaximizedChange);
  // When the player restores a minimised window, it can become a maximised one.
  window.on('restore', onMaximizedChange);
  const scheduleSave = (): void => scheduleSaveWindowState(window);
  window.on('resize', scheduleSave);
  window.on('move', scheduleSave);
  window.on('close', () => saveWindowState(window));
}

/** Keeps the page from opening other windows and from navigating to other addresses. */
function restrictPage(page: WebContents): void {
  page.setWindowOpenHandler(() => ({ action: 'deny' }));
  page.on('will-navigate', (event) => {
    if (!event.url.startsWith(`${PAGE_ORIGIN}/`)) event.preventDefault();
  });
}
