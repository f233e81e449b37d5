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

/** What the page is made for. */
const SMALLEST = { width: 1000, height: 700 };

/** Creates the window, still hidden, as it stood when it was closed. */
export function openWindow(): BrowserWindow {
  initializeState();
  const { bounds, isMaximized } = restoreWindowState();
  log.info('initialBounds', bounds);
  const [minWidth, minHeight] = smallestOn(bounds);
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
      // It would underline the names of profiles.
      spellcheck: false,
    },
  });
  setupDiagnostics(window.webContents);
  restrictPage(window.webContents);
  rememberState(window);
  fitDisplay(window);
  if (isMaximized) window.maximize();
  return window;
}

/** On a display with less room, of 1080 lines at 150 % for example, the window must not reach out of it. */
function smallestOn(bounds: Partial<Rectangle>): [width: number, height: number] {
  const { workArea } = screen.getDisplayMatching({ x: 0, y: 0, ...SMALLEST, ...bounds });
  return [Math.min(SMALLEST.width, workArea.width), Math.min(SMALLEST.height, workArea.height)];
}

/** The user can take the window to another display. */
function fitDisplay(window: BrowserWindow): void {
  let smallest = smallestOn(window.getBounds());
  const follow = (): void => {
    // Minimised, it lies on none.
    const next = window.isMinimized() ? smallest : smallestOn(window.getBounds());
    if (String(next) !== String(smallest)) window.setMinimumSize(...(smallest = next));
  };
  /** Where there is less room, the page is drawn smaller, so that it has its usual room. */
  const fitPage = (): void => {
    const [width = 0, height = 0] = window.getContentSize();
    // A minimised window has no size.
    if (!window.isMinimized())
      window.webContents.setZoomFactor(Math.min(1, width / SMALLEST.width, height / SMALLEST.height));
  };
  window.on('move', follow).on('resize', fitPage).once('ready-to-show', fitPage);
}

function initializeState(): void {
  log.info('Initializing application state...', environmentRecord());
  appStore.dispatch('clearDevice');
  appStore.dispatch('setSysLanguage', app.getLocale());
  appStore.dispatch('setAppVersion', appManifest.version);
  log.info('Application state initialized');
}

function rememberState(window: BrowserWindow): void {
  const maximized = (): void => maximizedChanged(window);
  const moved = (): void => scheduleSaveWindowState(window);
  window.on('maximize', maximized).on('unmaximize', maximized).on('restore', maximized);
  window.on('resize', moved).on('move', moved);
  window.on('close', () => saveWindowState(window));
}

function restrictPage(page: WebContents): void {
  page.setWindowOpenHandler(() => ({ action: 'deny' }));
  page.on('will-navigate', (event) => {
    if (!event.url.startsWith(`${PAGE_ORIGIN}/`)) event.preventDefault();
  });
}
