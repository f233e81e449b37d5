import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { app, screen, type BrowserWindow, type Rectangle } from 'electron';
import { isPlainObject } from '#common/plain-data.ts';
import { appStore } from '../store/app-store.ts';
import { log } from '../support/log.ts';
import { replaceFile } from '../support/replace-file.ts';

const SAVE_DELAY = 200;
const DEFAULT_SIZE = { width: 1000, height: 700 };

/** The size of a window, and its position. Without a position, the system places the window. */
type WindowBounds = Pick<Rectangle, 'width' | 'height'> & Partial<Rectangle>;

interface WindowState {
  /** The bounds of the window when it is neither maximised nor minimised. */
  bounds: WindowBounds;
  isMaximized: boolean;
}

/** The window's last known state. While the window is minimised, only this tells whether it was maximised. */
let windowState: WindowState = { bounds: DEFAULT_SIZE, isMaximized: false };
let saveStateTimer: NodeJS.Timeout | undefined;

const windowStateFile = (): string => join(app.getPath('userData'), 'window-state.json');

/**
 * Makes a window no larger than the work area (the display without the taskbar), so that all its buttons can be seen.
 */
function shrinkToFit(bounds: Rectangle, workArea: Rectangle): Rectangle {
  const isTooWide = bounds.width > workArea.width;
  const isTooHigh = bounds.height > workArea.height;
  const { x, width } = isTooWide ? workArea : bounds;
  const { y, height } = isTooHigh ? workArea : bounds;
  return { x, y, width, height };
}

/** Returns the bounds for a window that has no saved ones: in the middle of the main display. */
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

const doOverlap = (a: Rectangle, b: Rectangle): boolean =>
  a.x + a.width > b.x && a.x < b.x + b.width && a.y + a.height > b.y && a.y < b.y + b.height;

/** Rounds a saved number, as Electron only accepts whole numbers as bounds. Returns undefined if it's no number. */
const toWholeNumber = (value: unknown): number | undefined =>
  Number.isFinite(value) ? Math.round(value as number) : undefined;

const toLength = (value: unknown, defaultLength: number): number => {
  const length = toWholeNumber(value);
  return length && length > 0 ? length : defaultLength;
};

/**
 * Makes the saved bounds usable. They can be damaged, or from a time with other displays. If they are outside all
 * displays, the result has no position, and the system places the window.
 */
export function validateSavedBounds(saved: unknown, defaults: WindowBounds): WindowBounds {
  if (!isPlainObject(saved)) return defaults;
  const size = {
    width: toLength(saved.width, defaults.width),
    height: toLength(saved.height, defaults.height),
  };
  const x = toWholeNumber(saved.x);
  const y = toWholeNumber(saved.y);
  if (x === undefined || y === undefined) return size;
  try {
    const bounds = { x, y, ...size };
    const { workArea: closestWorkArea } = screen.getDisplayMatching(bounds);
    const fittingBounds = shrinkToFit(bounds, closestWorkArea);
    const isVisible = doOverlap(bounds, closestWorkArea);
    if (isVisible) return fittingBounds;
    return { width: fittingBounds.width, height: fittingBounds.height };
  } catch (error) {
    log.warn('Failed to validate saved bounds:', error);
    return size;
  }
}

/**
 * Returns the contents of the file with the window's state. Undefined if the file is missing or damaged. An empty file
 * counts as a state without values.
 */
function readSavedState(): unknown {
  try {
    const text = readFileSync(windowStateFile(), 'utf8');
    return JSON.parse(text || '{}') ?? {};
  } catch (error) {
    const isMissing = (error as NodeJS.ErrnoException).code === 'ENOENT';
    if (!isMissing) log.warn('Failed to restore window state, using defaults:', error);
    return undefined;
  }
}

/** Returns the state with which a new window begins: that of the last use of the program, or else a default. */
export function restoreWindowState(): WindowState {
  const defaultBounds = getDefaultCenterBounds();
  const saved = readSavedState();
  windowState = { bounds: defaultBounds, isMaximized: false };
  if (isPlainObject(saved)) {
    const bounds = validateSavedBounds(saved.bounds, defaultBounds);
    windowState = { bounds, isMaximized: !!saved.isMaximized };
    log.info('Restored window state from file:', windowState);
  }
  return windowState;
}

function readWindowState(window: BrowserWindow): WindowState {
  // A minimised window doesn't tell whether it was maximised before.
  if (window.isMinimized()) return { ...windowState, bounds: window.getNormalBounds() };
  const isMaximized = window.isMaximized();
  return { bounds: isMaximized ? window.getNormalBounds() : window.getBounds(), isMaximized };
}

/** Saves the window's bounds, and whether it's maximised, for the next start. Cancels a scheduled save. */
export function saveWindowState(window: BrowserWindow): void {
  clearTimeout(saveStateTimer);
  if (window.isDestroyed()) return;
  try {
    windowState = readWindowState(window);
    replaceFile(windowStateFile(), JSON.stringify(windowState, null, 2));
    log.info('Saved window state:', windowState);
  } catch (error) {
    log.error('Failed to save window state:', error);
  }
  // The page needs to know if the window has been maximised meanwhile, or no longer is.
  syncWindowStateToStoreImmediate();
}

/** Saves the window's state after a delay, so that the file isn't written all the time while the window is moved. */
export function scheduleSaveWindowState(window: BrowserWindow): void {
  clearTimeout(saveStateTimer);
  saveStateTimer = setTimeout(saveWindowState, SAVE_DELAY, window);
}

export function handleMaximizedChange(window: BrowserWindow): void {
  windowState = { ...windowState, isMaximized: window.isMaximized() };
  syncWindowStateToStoreImmediate();
  scheduleSaveWindowState(window);
}

/** Tells the store whether the window is maximised, as the page draws the title bar with its buttons. */
export function syncWindowStateToStoreImmediate(): void {
  const { isMaximized } = windowState;
  log.info('Syncing window state to store (immediate), isMaximized:', isMaximized);
  try {
    if (appStore.state.AppModel.isMaximized !== isMaximized) appStore.dispatch('setMaximized', isMaximized);
  } catch (error) {
    log.error('Failed to sync window state to store:', error);
  }
}
