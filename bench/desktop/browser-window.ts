import { EventEmitter } from 'node:events';
import type { BrowserWindowConstructorOptions, BrowserWindow as ElectronWindow, Rectangle } from 'electron';
import { livePage } from './live-page.ts';
import { pageServer } from './page-server.ts';
import { PreventableEvent } from './preventable-event.ts';
import { ChromiumWindow, type PageSize } from './chromium-window.ts';
import { screen } from './screen.ts';
import { requireReady, system } from './system.ts';
import { WebContents } from './web-contents.ts';
import { WindowTracker, type WindowStatus } from './window-status.ts';

type ProvidedMember =
  | 'close'
  | 'focus'
  | 'getBounds'
  | 'getContentSize'
  | 'getNormalBounds'
  | 'isDestroyed'
  | 'isFocused'
  | 'isMaximized'
  | 'isMinimized'
  | 'loadURL'
  | 'maximize'
  | 'minimize'
  | 'restore'
  | 'setMinimumSize'
  | 'show'
  | 'unmaximize';

/** The bounds of a new window. Without a position, it is centred on the primary display. */
function initialBounds({ width = 800, height = 600, x, y }: BrowserWindowConstructorOptions): Rectangle {
  const { workArea } = screen.getPrimaryDisplay();
  const centred = (start: number, available: number, size: number): number =>
    Math.round(start + (available - size) / 2);
  return {
    x: x ?? centred(workArea.x, workArea.width, width),
    y: y ?? centred(workArea.y, workArea.height, height),
    width,
    height,
  };
}

export class BrowserWindow extends EventEmitter implements Pick<ElectronWindow, ProvidedMember> {
  /** The window that is open. The bench shows one at a time. */
  static current: BrowserWindow | undefined;
  static getAllWindows = (): BrowserWindow[] => (BrowserWindow.current ? [BrowserWindow.current] : []);
  /** Events for the application: its window has closed, or has refused to. */
  static readonly lifecycle = new EventEmitter<{ closed: []; 'close-refused': [] }>();

  readonly webContents: WebContents;
  readonly #tracker: WindowTracker;
  #chromium: ChromiumWindow | undefined;
  #isClosing = false;

  constructor(options: BrowserWindowConstructorOptions = {}) {
    super();
    requireReady('A window');
    if (BrowserWindow.current) throw new Error('The bench shows one window at a time');
    BrowserWindow.current = this;
    this.webContents = new WebContents(options);
    this.webContents.on('did-finish-load', () => this.#onLoaded());
    this.#tracker = new WindowTracker(this, initialBounds(options), options);
    for (const event of ['minimize', 'maximize', 'restore']) this.on(event, () => this.#sendVisibility());
    if (options.show !== false) this.show();
  }

  loadURL(url: string): Promise<void> {
    const loaded = this.webContents.load(url);
    if (this.#chromium) this.#chromium.reload();
    else if (system.hasBrowser) this.#openChromium();
    return loaded;
  }

  isDestroyed = (): boolean => this.webContents.isDestroyed();
  isFocused = (): boolean => this.#tracker.status.isFocused;
  isMinimized = (): boolean => this.#tracker.status.state === 'minimized';
  isMaximized = (): boolean => this.#tracker.status.state === 'maximized';
  getBounds = (): Rectangle => ({ ...this.#tracker.status.bounds });
  getContentSize = (): [number, number] => [this.getBounds().width, this.getBounds().height];
  getNormalBounds = (): Rectangle => ({ ...this.#tracker.normalBounds });
  setMinimumSize = (minWidth: number, minHeight: number): void =>
    void (this.#tracker.minimum = { minWidth, minHeight });

  show = (): void => this.#applyChange({ isVisible: true, isFocused: true });
  focus = (): void => this.#applyChange({ isFocused: true });
  minimize = (): void => this.#applyChange({ state: 'minimized' });
  maximize = (): void =>
    this.#applyChange({ state: 'maximized', isVisible: true, isFocused: this.isFocused() });
  unmaximize = (): void => void (this.isMaximized() && this.#applyChange({ state: 'normal' }));
  restore = (): void =>
    this.#applyChange({ state: this.isMinimized() ? this.#tracker.restoredState : 'normal' });

  close(): void {
    if (this.#isClosing || this.isDestroyed()) return;
    const event = new PreventableEvent();
    this.emit('close', event);
    if (event.defaultPrevented) {
      BrowserWindow.lifecycle.emit('close-refused');
      // The user has closed the browser's window, but the program keeps its own open. So it needs a new browser.
      if (this.#chromium && !this.#chromium.isOpen)
        void this.#chromium.close().then(() => this.#openChromium());
      return;
    }
    this.#isClosing = true;
    void (this.#chromium ?? this.webContents).close().then(() => this.#destroy());
  }

  /** Changes the window as the user or the system would. */
  actFromOutside(change: Partial<WindowStatus>): void {
    this.#tracker.change(change);
    this.#chromium?.apply(change);
  }

  /** Simulates a crash of the page's process. */
  crashPage(): void {
    if (this.#chromium) return this.#chromium.crash();
    livePage.simulateCrash();
    this.#reportCrash();
  }

  /** Undefined if the page is in a browser that the bench hasn't opened. */
  measurePage = (): Promise<PageSize> | undefined => this.#chromium?.measure();

  get status(): Readonly<WindowStatus> {
    return this.#tracker.status;
  }

  #destroy(): void {
    this.webContents.destroy();
    BrowserWindow.current = undefined;
    this.emit('closed');
    BrowserWindow.lifecycle.emit('closed');
  }

  #applyChange(change: Partial<WindowStatus>): void {
    if (this.isDestroyed()) throw new TypeError('Object has been destroyed');
    this.#tracker.change(change);
    const { isVisible, state } = this.#tracker.status;
    const isStateChanged = change.state !== undefined || change.isVisible !== undefined;
    this.#chromium?.apply({
      isFocused: change.isFocused,
      // Chromium can't hide a window, so it is minimised instead.
      state: isStateChanged ? (isVisible ? state : 'minimized') : undefined,
    });
  }

  #reportCrash(): void {
    const details = { reason: 'crashed', exitCode: 1 };
    this.webContents.emit('render-process-gone', new PreventableEvent(), details);
  }

  #sendVisibility(): void {
    livePage.post('seen', !this.isMinimized());
  }

  #onLoaded(): void {
    this.#sendVisibility();
    const { state, bounds } = this.#tracker.status;
    this.#chromium?.fitPage(state === 'normal' ? bounds : undefined);
    this.emit('ready-to-show');
  }

  /**
   * Takes over what the user or the system did to the browser's window. If they made it smaller than the program
   * allows, it gets its minimum size again.
   */
  #onBrowserChange(change: Partial<WindowStatus>): void {
    if (!this.#tracker.status.isVisible) return;
    // Chromium doesn't focus the page when its window is restored.
    if (this.isMinimized() && change.state !== 'minimized') this.#chromium?.apply({ isFocused: true });
    this.#tracker.change(change);
    const { state, bounds } = this.#tracker.status;
    const { width = bounds.width, height = bounds.height } = change.bounds ?? {};
    if (state === 'normal' && (width < bounds.width || height < bounds.height))
      this.#chromium?.apply({ bounds });
  }

  #openChromium(): void {
    this.#chromium = new ChromiumWindow(pageServer.address, this.getNormalBounds(), {
      onChange: (change) => this.#onBrowserChange(change),
      onPageCrash: () => this.#reportCrash(),
      onClosed: () => this.close(),
    });
    this.#chromium.apply({ state: this.#tracker.status.state });
  }
}
