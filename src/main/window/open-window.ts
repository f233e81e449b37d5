import { join } from 'node:path';
import { app, BrowserWindow, type WebContents } from 'electron';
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

/** Creates the window, still hidden, as it stood when it was closed. */
export function openWindow(): BrowserWindow {
  initializeState();
  const { bounds, isMaximized } = restoreWindowState();
  log.info('initialBounds', bounds);
  const window = new BrowserWindow({
    ...bounds,
    minWidth: 1000,
    minHeight: 700,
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
    },
  });
  setupDiagnostics(window.webContents);
  restrictPage(window.webContents);
  rememberState(window);
  if (isMaximized) window.maximize();
  return window;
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
