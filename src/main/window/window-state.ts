import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { app, screen, type BrowserWindow, type Rectangle } from 'electron';
import { isRecord } from '#common/plain-data.ts';
import { appStore } from '../store/app-store.ts';
import { log } from '../support/log.ts';
import { replaceFile } from '../support/replace-file.ts';

/** In milliseconds. */
const SAVE_DELAY = 200;
const DEFAULT_SIZE = { width: 1000, height: 700 };

/** A window without a position is placed by the system. */
type WindowBounds = Pick<Rectangle, 'width' | 'height'> & Partial<Rectangle>;

interface WindowState {
  /** The bounds of the window when it is neither maximised nor minimised. */
  bounds: WindowBounds;
  isMaximized: boolean;
}

let windowState: WindowState = { bounds: DEFAULT_SIZE, isMaximized: false };
let saveStateTimer: NodeJS.Timeout | undefined;

const windowStateFile = (): string => join(app.getPath('userData'), 'window-state.json');

/** Shrinks a window that is larger than its display, as its title bar and buttons could be out of reach. */
const shrinkToFit = (bounds: Rectangle, workArea: Rectangle): Rectangle => ({
  ...bounds,
  ...(bounds.width > workArea.width && { x: workArea.x, width: workArea.width }),
  ...(bounds.height > workArea.height && { y: workArea.y, height: workArea.height }),
});

function getDefaultCenterBounds(): WindowBounds {
  const { width, height } = DEFAULT_SIZE;
  try {
    const { workArea } = screen.getPrimaryDisplay();
    const x = Math.round(workArea.x + (workArea.width - width) / 2);
    const y = Math.round(workArea.y + (workArea.height - height) / 2);
    return shrinkToFit({ x, y, width, height }, workArea);
  } catch (error) {
    log.warn('Failed to compute default center bounds:', error);
    return DEFAULT_SIZE;
  }
}

const overlap = (a: Rectangle, b: Rectangle): boolean =>
  a.x + a.width > b.x && a.x < b.x + b.width && a.y + a.height > b.y && a.y < b.y + b.height;

/** Rounds a value, since Electron accepts only whole numbers as bounds. Undefined if the value is no number. */
const toWholeNumber = (value: unknown): number | undefined =>
  Number.isFinite(value) ? Math.round(value as number) : undefined;

const toLength = (value: unknown, defaultLength: number): number => {
  const length = toWholeNumber(value);
  return length && length > 0 ? length : defaultLength;
};

/**
 * Repairs bounds from the file, which may be damaged, or from a time with other displays. A window that would be
 * outside all displays loses its position.
 */
export function validateSavedBounds(saved: unknown, defaults: WindowBounds): WindowBounds {
  if (!isRecord(saved)) return defaults;
  const size = {
    width: toLength(saved.width, defaults.width),
    height: toLength(saved.height, defaults.height),
  };
  const [x, y] = [toWholeNumber(saved.x), toWholeNumber(saved.y)];
  if (x === undefined || y === undefined) return size;
  try {
    const bounds = { x, y, ...size };
    const { workArea } = screen.getDisplayMatching(bounds);
    const fittingBounds = shrinkToFit(bounds, workArea);
    if (overlap(bounds, workArea)) return fittingBounds;
    const { width, height } = fittingBounds;
    return { width, height };
  } catch (error) {
    log.warn('Failed to validate saved bounds:', error);
    return size;
  }
}

/** The contents of the file. Undefined if it is missing or damaged. */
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
  const defaultBounds = getDefaultCenterBounds();
  const saved = readSavedState();
  windowState = { bounds: defaultBounds, isMaximized: false };
  if (isRecord(saved)) {
    const bounds = validateSavedBounds(saved.bounds, defaultBounds);
    windowState = { bounds, isMaximized: !!saved.isMaximized };
    log.info('Restored window state from file:', windowState);
  }
  return windowState;
}

function currentState(window: BrowserWindow): WindowState {
  // A minimised window reports a position outside all displays, and doesn't report whether it was maximised.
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

/** Saves the state once the window hasn't been moved or resized for a moment. */
export function scheduleSaveWindowState(window: BrowserWindow): void {
  clearTimeout(saveStateTimer);
  saveStateTimer = setTimeout(saveWindowState, SAVE_DELAY, window);
}

export function maximizedChanged(window: BrowserWindow): void {
  windowState = { ...windowState, isMaximized: window.isMaximized() };
  syncWindowStateToStoreImmediate();
  scheduleSaveWindowState(window);
}

/** Tells the page whether the window is maximised, as its title bar shows another button then. */
export function syncWindowStateToStoreImmediate(): void {
  const { isMaximized } = windowState;
  log.info('Syncing window state to store (immediate), isMaximized:', isMaximized);
  try {
    if (appStore.state.AppModel.isMaximized !== isMaximized) appStore.dispatch('setMaximized', isMaximized);
  } catch (error) {
    log.error('Failed to sync window state to store:', error);
  }
}
