import { EventEmitter } from 'node:events';
import type { BrowserWindowConstructorOptions } from 'electron';
import { expect, it, vi } from 'vitest';
import { openWindow } from './open-window.ts';

const { workArea } = vi.hoisted(() => ({ workArea: { x: 0, y: 0, width: 1280, height: 672 } }));

vi.mock('./page-diagnostics.ts');
vi.mock('electron', () => ({
  app: { getLocale: () => 'de', getPath: () => '/nowhere', getAppPath: () => '' },
  screen: {
    getPrimaryDisplay: () => ({ workArea, workAreaSize: workArea, size: workArea, scaleFactor: 1.5 }),
    getDisplayMatching: () => ({ workArea }),
  },
  BrowserWindow: class extends EventEmitter {
    size = [0, 0];
    webContents = Object.assign(new EventEmitter(), {
      setWindowOpenHandler: () => undefined,
      setZoomFactor: vi.fn(),
    });
    constructor({ width = 0, height = 0, minWidth = 0, minHeight = 0 }: BrowserWindowConstructorOptions) {
      super();
      this.size = [Math.max(width, minWidth), Math.max(height, minHeight)];
    }
    getContentSize = () => this.size;
    isMinimized = () => false;
  },
}));

it('keeps to a display that is too small for it, and gives the page its usual room there', () => {
  const window = openWindow();
  expect(window.getContentSize()).toEqual([1000, 672]);
  window.emit('ready-to-show');
  expect(window.webContents.setZoomFactor).toHaveBeenLastCalledWith(0.96);
  Object.assign(window, { size: [1920, 1040] });
  window.emit('resize');
  expect(window.webContents.setZoomFactor).toHaveBeenLastCalledWith(1);
});
