import { EventEmitter } from 'node:events';
import type { BrowserWindowConstructorOptions, HandlerDetails, Rectangle } from 'electron';
import { expect, it, vi } from 'vitest';
import { openWindow } from './open-window.ts';

const { small, large } = vi.hoisted(() => ({
  small: { x: 0, y: 0, width: 1280, height: 672 },
  large: { x: 1280, y: 0, width: 1920, height: 1040 },
}));

vi.mock('./page-diagnostics.ts');
vi.mock('electron', () => ({
  app: { getLocale: () => 'de', getPath: () => '/nowhere', getAppPath: () => '' },
  screen: {
    getPrimaryDisplay: () => ({ workArea: small, workAreaSize: small, size: small, scaleFactor: 1.5 }),
    getDisplayMatching: ({ x }: Rectangle) => ({ workArea: x < large.x ? small : large }),
  },
  BrowserWindow: class extends EventEmitter {
    webContents = Object.assign(new EventEmitter(), {
      setWindowOpenHandler: vi.fn(),
      setZoomFactor: vi.fn(),
    });
    bounds: Rectangle;
    constructor(readonly options: BrowserWindowConstructorOptions) {
      super();
      const { x = 0, y = 0, width = 0, height = 0, minWidth = 0, minHeight = 0 } = options;
      this.bounds = { x, y, width: Math.max(width, minWidth), height: Math.max(height, minHeight) };
    }
    getBounds = () => this.bounds;
    getContentSize = () => [this.bounds.width, this.bounds.height];
    setMinimumSize = vi.fn();
    isMinimized = () => this.bounds.x < 0;
  },
}));

it('fits on a small display, and zooms the page out there', () => {
  const window = openWindow();
  expect(window.getContentSize()).toEqual([1000, 672]);
  window.emit('ready-to-show');
  expect(window.webContents.setZoomFactor).toHaveBeenLastCalledWith(0.96);
  Object.assign(window, { bounds: large });
  window.emit('resize');
  expect(window.webContents.setZoomFactor).toHaveBeenLastCalledWith(1);
});

it('changes its minimum size when it is moved to a smaller display', () => {
  const window = openWindow();
  const minimumSizeAt = (x: number): unknown => {
    Object.assign(window, { bounds: { ...small, x } });
    window.emit('move');
    return vi.mocked(window.setMinimumSize).mock.lastCall;
  };
  expect(minimumSizeAt(1500)).toEqual([1000, 700]);
  // The position of a minimised window doesn't count.
  expect(minimumSizeAt(-32_000)).toEqual([1000, 700]);
  expect(minimumSizeAt(100)).toEqual([1000, 672]);
});

it('keeps its page from using Node, opening windows and navigating to other addresses', () => {
  const { options, webContents } = openWindow() as ReturnType<typeof openWindow> & {
    options: BrowserWindowConstructorOptions;
  };
  expect(options.webPreferences).toMatchObject({
    sandbox: true,
    contextIsolation: true,
    nodeIntegration: false,
    webSecurity: true,
  });
  const [handleWindowOpen] = vi.mocked(webContents.setWindowOpenHandler).mock.lastCall!;
  expect(handleWindowOpen({} as HandlerDetails)).toEqual({ action: 'deny' });
  const isNavigationPrevented = (url: string): boolean => {
    const preventDefault = vi.fn();
    webContents.emit('will-navigate', { url, preventDefault });
    return preventDefault.mock.calls.length > 0;
  };
  const addresses = ['app://bundle/index.html', 'app://bundle.example/', 'https://bundle/', 'file:///C:/'];
  expect(addresses.map(isNavigationPrevented)).toEqual([false, true, true, true]);
});
