import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { BrowserWindow } from 'electron';
import { afterAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { appStore } from '../store/app-store.ts';
import {
  restoreWindowState,
  saveWindowState,
  scheduleSaveWindowState,
  validateSavedBounds,
} from './window-state.ts';

const { folder, display } = vi.hoisted(() => ({
  folder: { path: '' },
  display: { workArea: { x: 0, y: 40, width: 1920, height: 1040 } },
}));

vi.mock('electron', () => ({
  app: { getPath: () => folder.path },
  screen: {
    getPrimaryDisplay: () => display,
    getDisplayMatching: () => display,
  },
}));

folder.path = mkdtempSync(join(tmpdir(), 'window-state-'));
const file = join(folder.path, 'window-state.json');
const centred = { x: 460, y: 210, width: 1000, height: 700 };

beforeEach(() => rmSync(file, { force: true }));
afterAll(() => rmSync(folder.path, { recursive: true }));

describe('validateSavedBounds', () => {
  const size = { width: 1200, height: 800 };
  it.each([
    ['inside', { x: 10, y: 50, ...size }, { x: 10, y: 50, ...size }],
    ['one unit inside', { x: -1199, y: 1079, ...size }, { x: -1199, y: 1079, ...size }],
    ['touching the left edge', { x: -1200, y: 50, ...size }, size],
    ['touching the lower edge', { x: 10, y: 1080, ...size }, size],
    ['on a display that is gone', { x: 3000, y: 50, ...size }, size],
    [
      'on a larger one that is gone',
      { x: 3000, y: 50, width: 1200, height: 1400 },
      { width: 1200, height: 1040 },
    ],
    [
      'wider than the display',
      { x: -10, y: 50, width: 2560, height: 800 },
      { x: 0, y: 50, width: 1920, height: 800 },
    ],
    ['half a position', { x: 10, ...size }, size],
    ['not whole', { x: 10.4, y: 50, width: 1200.4, height: 800 }, { x: 10, y: 50, ...size }],
    ['no size', { x: 10, y: 50, width: 0, height: 'tall' }, { x: 10, y: 50, width: 1000, height: 700 }],
    ['no object', [1, 2], centred],
  ])('%s', (_case, saved, expected) => {
    expect(validateSavedBounds(saved, centred)).toEqual(expected);
  });
});

it.each([undefined, '', 'null', '[]', '{"bounds": {"x": 1', '{"bounds": 5}'])(
  'opens centred with the file %j',
  (text) => {
    if (text !== undefined) writeFileSync(file, text);
    expect(restoreWindowState()).toEqual({ bounds: centred, isMaximized: false });
  },
);

it('keeps its title bar on a display that is smaller than its first size', () => {
  const { workArea } = display;
  display.workArea = { x: 0, y: 0, width: 1097, height: 577 };
  expect(restoreWindowState().bounds).toEqual({ x: 49, y: 0, width: 1000, height: 577 });
  display.workArea = workArea;
});

describe('saving', () => {
  const normalBounds = { x: 10, y: 50, width: 1200, height: 800 };
  const windowMock = (status: { isMaximized?: boolean; isMinimized?: boolean }): BrowserWindow =>
    ({
      isDestroyed: () => false,
      isMaximized: () => status.isMaximized ?? false,
      isMinimized: () => status.isMinimized ?? false,
      getNormalBounds: () => normalBounds,
      getBounds: () =>
        status.isMaximized || status.isMinimized ? { x: -32000, y: 0, width: 1, height: 1 } : normalBounds,
    }) as BrowserWindow;

  it('keeps the normal bounds and the maximised state, also through minimising', () => {
    saveWindowState(windowMock({ isMaximized: true }));
    expect(restoreWindowState()).toEqual({ bounds: normalBounds, isMaximized: true });
    expect(appStore.state.AppModel.isMaximized).toBe(true);
    saveWindowState(windowMock({ isMinimized: true }));
    expect(restoreWindowState()).toEqual({ bounds: normalBounds, isMaximized: true });
    saveWindowState(windowMock({}));
    expect(JSON.parse(readFileSync(file, 'utf8'))).toEqual({ bounds: normalBounds, isMaximized: false });
  });

  it('waits for the end of a burst of moves', () => {
    vi.useFakeTimers();
    const window = windowMock({});
    const reads = vi.spyOn(window, 'getBounds');
    for (let move = 0; move < 10; move++) {
      vi.advanceTimersByTime(199);
      scheduleSaveWindowState(window);
    }
    expect(reads).not.toHaveBeenCalled();
    vi.advanceTimersByTime(1000);
    expect(reads).toHaveBeenCalledOnce();
    vi.useRealTimers();
  });
});
