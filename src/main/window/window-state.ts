import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { app, screen, type BrowserWindow, type Rectangle } from 'electron';
import { isRecord } from '#common/plain-data.ts';
import { appStore } from '../store/app-store.ts';
import { log } from '../support/log.ts';
import { replaceFile } from '../support/replace-file.ts';

const SAVE_DELAY = 200;
const DEFAULT_SIZE = { width: 1000, height: 700 };

/** Without a position, the system places the window. */
type WindowBounds = Pick<Rectangle, 'width' | 'height'> & Partial<Rectangle>;

interface WindowState {
  /** Of the window when it is neither maximised nor minimised. */
  bounds: WindowBounds;
  isMaximized: boolean;
}

let windowState: WindowState = { bounds: DEFAULT_SIZE, isMaximized: false };
let saveStateTimer: NodeJS.Timeout | undefined;

const windowStateFile = (): string => join(app.getPath('userData'), 'window-state.json');

/** What is larger than its display fills that, so that the window's own buttons stay in reach. */
const fitted = (bounds: Rectangle, area: Rectangle): Rectangle => ({
  ...bounds,
  ...(bounds.width > area.width && { x: area.x, width: area.width }),
  ...(bounds.height > area.height && { y: area.y, height: area.height }),
});

function getDefaultCenterBounds(): WindowBounds {
  const { width, height } = DEFAULT_SIZE;
  try {
    const { workArea } = screen.getPrimaryDisplay();
    const x = Math.round(workArea.x + (workArea.width - width) / 2);
    const y = Math.round(workArea.y + (workArea.height - height) / 2);
    return fitted({ x, y, width, height }, workArea);
  } catch (error) {
    log.warn('Failed to compute default center bounds:', error);
    return DEFAULT_SIZE;
  }
}

const overlap = (a: Rectangle, b: Rectangle): boolean =>
  a.x + a.width > b.x && a.x < b.x + b.width && a.y + a.height > b.y && a.y < b.y + b.height;

/** The platform takes whole numbers only. */
const wholeNumber = (value: unknown): number | undefined =>
  Number.isFinite(value) ? Math.round(value as number) : undefined;

const length = (value: unknown, otherwise: number): number => {
  const whole = wholeNumber(value);
  return whole && whole > 0 ? whole : otherwise;
};

export function validateSavedBounds(saved: unknown, defaults: WindowBounds): WindowBounds {
  if (!isRecord(saved)) return defaults;
  const size = { width: length(saved.width, defaults.width), height: length(saved.height, defaults.height) };
  const [x, y] = [wholeNumber(saved.x), wholeNumber(saved.y)];
  if (x === undefined || y === undefined) return size;
  try {
    const bounds = { x, y, ...size };
    const { workArea } = screen.getDisplayMatching(bounds);
    if (overlap(bounds, workArea)) return fitted(bounds, workArea);
    // The system finds a place for it.
    const { width, height } = fitted(bounds, workArea);
    return { width, height };
  } catch (error) {
    log.warn('Failed to validate saved bounds:', error);
    return size;
  }
}

function readSavedState(): unknown {
  try {
    return JSON.parse(readFileSync(windowStateFile(), 'utf8') || '{}') ?? {};
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'ENOENT')
      log.warn('Failed to restore window state, using defaults:', error);
    return undefined;
  }
}

export function restoreWindowState(): WindowState {
  const bounds = getDefaultCenterBounds();
  const saved = readSavedState();
  windowState = { bounds, isMaximized: false };
  if (isRecord(saved)) {
    windowState = { bounds: validateSavedBounds(saved.bounds, bounds), isMaximized: !!saved.isMaximized };
    log.info('Restored window state from file:', windowState);
  }
  return windowState;
}

function currentState(window: BrowserWindow): WindowState {
  // A minimised window reports a place outside every display, and never that it was maximised.
  if (window.isMinimized()) return { ...windowState, bounds: window.getNormalBounds() };
  const isMaximized = window.isMaximized();
  return { bounds: isMaximized ? window.getNormalBounds() : window.getBounds(), isMaximized };
}

export function saveWindowState(window: BrowserWindow): void {
  clearTimeout(saveStateTimer);
  if (window.isDestroyed()) return;
  try {
    windowState = currentState(window);
    replaceFile(windowStateFile(), JSON.stringify(windowState, null, 2));
    log.info('Saved window state:', windowState);
  } catch (error) {
    log.error('Failed to save window state:', error);
  }
  syncWindowStateToStoreImmediate();
}

/** A burst of moves and resizes is saved once, after its end. */
export function scheduleSaveWindowState(window: BrowserWindow): void {
  clearTimeout(saveStateTimer);
  saveStateTimer = setTimeout(saveWindowState, SAVE_DELAY, window);
}

export function maximizedChanged(window: BrowserWindow): void {
  windowState = { ...windowState, isMaximized: window.isMaximized() };
  syncWindowStateToStoreImmediate();
  scheduleSaveWindowState(window);
}

/** The page's title bar shows the maximise or the restore button from it. */
export function syncWindowStateToStoreImmediate(): void {
  const { isMaximized } = windowState;
  log.info('Syncing window state to store (immediate), isMaximized:', isMaximized);
  try {
    if (appStore.state.AppModel.isMaximized !== isMaximized) appStore.dispatch('setMaximized', isMaximized);
  } catch (error) {
    log.error('Failed to sync window state to store:', error);
  }
}
